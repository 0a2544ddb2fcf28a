# Shared by ./play and ./test: the packages, the build and the resource pack. Sourced from the top folder.
# Each step says in one line what it does, and does nothing when nothing has changed.

game_packages="git ca-certificates g++ cmake ninja-build ccache mold pkg-config python3 python3-pil librsvg2-bin ffmpeg
    libsdl2-dev libsdl2-image-dev libfreetype-dev libharfbuzz-dev libfribidi-dev libsdl2-mixer-dev libgles-dev libegl-dev libgl1-mesa-dri
    rapidjson-dev libtinyxml2-dev libminizip-dev libcurl4-openssl-dev libwebsockets-dev libssl-dev libchipmunk-dev
    libsqlite3-dev wesnoth-music fonts-wqy-microhei fonts-dejavu-core fonts-symbola fonts-adf-accanthis
    fonts-adf-romande fonts-noto-color-emoji libharfbuzz-bin"
test_packages="libgtest-dev libgmock-dev default-jdk-headless"
system=$(. /etc/os-release && echo "$ID ${VERSION_ID:-}")

say() { printf '%s\n' "$*"; }

# Shows how far a long step is: lines that begin with "@ " take each other's place on a terminal, and a log gets
# one every ten seconds. All others stay.
follow() {
    local line due=$((SECONDS + 10))
    while IFS= read -r line; do
        case $line in
            "@ "*)
                if [ -t 1 ]; then
                    printf '\r\033[K  %.70s' "${line#@ }"
                elif [ "$SECONDS" -ge "$due" ]; then
                    say "  ${line#@ }"
                    due=$((SECONDS + 10))
                fi ;;
            *)
                [ ! -t 1 ] || printf '\r\033[K'
                say "$line" ;;
        esac
    done
    [ ! -t 1 ] || printf '\r\033[K'
}

# `sudo` may keep the owner's home: what root left in the cache there would lock the owner out.
[ -O ~ ] || export CCACHE_DISABLE=1
# Nor could the owner remove what Python keeps of root's beside the sources.
export PYTHONDONTWRITEBYTECODE=1

# Two who set up one folder at the same time would build over each other: the second waits. The lock goes with
# this shell, or with `leave_setup`. A home in the network gives it for one alone only on a file open for writing:
# whoever may not write there shares it with others like him.
enter_setup() {
    local kind=--exclusive
    if [ -w tools/setup.sh ]; then
        exec 9>>tools/setup.sh
    else
        exec 9<tools/setup.sh
        kind=--shared
    fi
    flock --nonblock $kind 9 && return
    say "Somebody else is building here: waiting for the end of that"
    flock $kind 9
}

# Several people can share a folder: whoever may not write in it plays what its owner has built.
may_build() { [ -w build ] || { [ ! -e build ] && [ -w . ]; }; }

leave_to_owner() {
    local owner
    owner=$(stat -c %U build 2>/dev/null || stat -c %U .)
    say "You cannot write in this folder. Its owner, $owner, builds the game for all: ./play --build"
    exit 1
}

# What root has built in somebody else's folder belongs to the owner, who goes on without root.
hand_over() {
    local owner
    owner=$(stat -c %u:%g .)
    if [ "$(id -u)" = 0 ] && [ "${owner%:*}" != 0 ] && [ -w build ]; then
        chown -R --no-dereference --from=0 "$owner" build
    fi
}
trap hand_over EXIT

leave_setup() {
    hand_over
    exec 9<&-
}

installed() { dpkg-query -W -f='${Status}' "$1" 2>/dev/null | grep -q 'ok installed'; }

# `wesnoth-music` brings the art that the system has. Whoever has some already needs no other.
has_art() {
    local folder version
    for folder in /usr/share/games/wesnoth/*; do
        version=${folder##*/}
        installed "wesnoth-$version-data" && installed "wesnoth-$version-music" && return
    done
    return 1
}

# install_packages NAME...: installs those that are missing, or says what root has to do.
install_packages() {
    local missing="" package
    for package in "$@"; do
        installed "$package" || { [ "$package" = wesnoth-music ] && has_art; } || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    local root=""
    [ "$(id -u)" = 0 ] || root=sudo
    if [ -n "$root" ] && ! { command -v sudo >/dev/null && sudo true; }; then
        say "Packages are missing. Root installs them with this line; then start again as yourself:"
        say "apt-get update && apt-get install -y --no-install-recommends$missing"
        exit 1
    fi
    say "Installing:$missing"
    $root apt-get update -qq
    $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends -o APT::Status-Fd=1 $missing |
        sed -un 's/^[dp][lm]status:[^:]*:\([0-9]*\)[^:]*:/@ \1%  /p' | follow
}

# remove_empty FOLDER/ [TEST...]: removes empty files and tells whether there were any. After a power failure the list of
# what is made can be on the disk, and the files are not.
remove_empty() { [ -n "$(find "$@" -type f -empty -print -exec rm -f {} + 2>/dev/null)" ]; }

# build PRESET: configures once, and anew where the folder has been moved or copied; then builds what has changed.
# What was built on another system lacks its libraries here, and makes way.
build() {
    say "Building the game ($1)"
    local home programs="build/pelmix*"
    [ "$1" = release ] || programs="build/$1/*/pelmix*"
    [ "$(cat "build/$1/system" 2>/dev/null)" = "$system" ] || rm -rf "build/$1"
    ! remove_empty "build/$1/" \( -name '*.o' -o -name '*.a' -o -name '*.ninja' \) || rm -rf "build/$1"
    # A program of that moment can have its size and hold nothing but zeros.
    LC_ALL=C grep -LZPas '[^\0]' build/pelmix* | xargs -0r rm -f || true
    # An upgrade of the system can take a library away. The files of its successor may be older than what was built.
    [[ "$(ldd $programs 2>/dev/null)" != *"not found"* ]] || rm -rf "build/$1" $programs
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null || true)
    [ -f "build/$1/build.ninja" ] && [ "$home" -ef . ] || {
        cmake --fresh --preset "$1" >/dev/null
        echo "$system" >"build/$1/system"
    }
    NINJA_STATUS='@ %f of %t steps|' ninja -C "build/$1" 2>&1 | sed -u 's/^\(@[^|]*\)|.*/\1/; /^ninja: [En]/d; /^-- /d' | follow
}

# `build/pack/packages` holds a host's updates, which nobody could make anew.
make_pack() {
    say "Making the resource pack"
    ! remove_empty build/pack/ -path build/pack/packages -prune -o || rm -f build/pack/.made
    tools/pack | sed -u 's/^  /@ /' | follow
}
