"""Writes the game's text files, and the archive that the game unpacks at its first start, with its index."""
import hashlib
import os
from xml.sax.saxutils import quoteattr

from . import forms, sources
from .sources import typeset

HEAD = '<?xml version="1.0" encoding="UTF-8"?>\n'
LEAD, GAP = bytes(12), bytes(13)          # padding before the first file and after each file; the game skips it
RESOURCE_VERSION = 13                     # the newest update package that this pack includes; the game downloads only newer ones


def read():
    words = sources.read('texts.json')
    for fault in forms.unfit('assets/texts.json', words, forms.TEXTS):
        raise sources.Fault(fault)
    return words


def languages(texts, with_marks):
    """Returns the XML file with the English texts. With marks, each key appears twice, as "key1" and "&key1&": servers may use both."""
    rows = []
    for key, text in texts.items():
        value = quoteattr(typeset(text['en']).replace('\n', '\\n'), {'"': '&quot;'})
        rows += [f'    <text key="{name}" value={value}/>' for name in ((key, f'&amp;{key}&amp;') if with_marks else (key,))]
    return HEAD + '<languages>\n  <language id="en">\n' + '\n'.join(rows) + '\n  </language>\n</languages>\n'


def channel():
    return HEAD + '<channel><platform>lantern</platform><value></value></channel>\n'


def archive(tree, folder):
    """Packs all files of the folder `tree` into "yy.yy" and writes their index, "aa.xml".

    The index contains an edition, which changes with the content. If it differs from the installed edition, the game unpacks
    the archive again.
    """
    names = sorted(os.path.relpath(os.path.join(at, name), tree).replace(os.sep, '/') for at, _, files in os.walk(tree) for name in files)
    rows, offset, edition = [], len(LEAD), hashlib.sha1()
    with open(os.path.join(folder, 'yy.yy'), 'wb') as out:
        out.write(LEAD)
        for number, path in enumerate(names):
            with open(os.path.join(tree, path), 'rb') as file:
                content = file.read()
            out.write(content + GAP)
            edition.update(path.encode() + content)
            name = quoteattr(os.path.basename(path))
            rows.append(f'  <file id="{number}" filename={name} filepath={quoteattr(path)} offset="{offset}" size="{len(content)}"/>')
            offset += len(content) + len(GAP)
    with open(os.path.join(folder, 'aa.xml'), 'w', encoding='utf-8') as file:
        file.write(HEAD + f'<files edition="{edition.hexdigest()}" resource_version="{RESOURCE_VERSION}">\n' + '\n'.join(rows) + '\n</files>\n')
