# Functions that ./play and ./test share: they install packages, build the game and make the resource pack.
# Source this file from the project's top folder. Steps that have nothing to do take almost no time.

game_packages="git ca-certificates g++ cmake ninja-build ccache mold pkg-config python3 python3-pil librsvg2-bin ffmpeg
    libsdl2-dev libsdl2-image-dev libfreetype-dev libharfbuzz-dev libfribidi-dev libsdl2-mixer-dev libgles-dev libegl-dev libgl1-mesa-dri
    rapidjson-dev libtinyxml2-dev libminizip-dev libcurl4-openssl-dev libwebsockets-dev libssl-dev libchipmunk-dev
    libsqlite3-dev wesnoth-music fonts-wqy-microhei fonts-dejavu-core fonts-symbola fonts-adf-accanthis
    fonts-adf-romande fonts-noto-color-emoji libharfbuzz-bin"
test_packages="libgtest-dev libgmock-dev default-jdk-headless"
system=$(. /etc/os-release && echo "$ID ${VERSION_ID:-}")

say() { printf '%s\n' "$*"; }

# Copies its input and shows the progress of a long step. Lines that begin with "@ " are progress: on a terminal,
# each replaces the one before it; a log file gets one every ten seconds.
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

# `sudo` may keep the user's home folder. The user could not write to cache files that root left there.
[ -O ~ ] || export CCACHE_DISABLE=1
# For the same reason, Python must not write cache files next to the sources.
export PYTHONDONTWRITEBYTECODE=1

# Waits until no other ./play or ./test is building in this folder. The lock lasts until `leave_setup` or the end of
# this shell. Network file systems grant exclusive locks only on files that are open for writing, so users who cannot
# write here take a shared lock.
enter_setup() {
    local kind=--exclusive
    if [ -w tools/setup.sh ]; then
        exec 9>>tools/setup.sh
    else
        exec 9<tools/setup.sh
        kind=--shared
    fi
    flock --nonblock $kind 9 && return
    say "Waiting for another build in this folder"
    flock $kind 9
}

# False for users who share somebody else's folder. They play what its owner has built.
may_build() { [ -w build ] || { [ ! -e build ] && [ -w . ]; }; }

leave_to_owner() {
    local owner
    owner=$(stat -c %U build 2>/dev/null || stat -c %U .)
    say "You cannot write to this folder. Its owner, $owner, has to build the game: ./play --build"
    exit 1
}

# If root has built in another user's folder, this gives the files to that user, who can then build without root.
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

installed_packages=$(dpkg-query -W -f=' ${Status} ${Package};')  # a single call, because each takes a while
installed() { [[ $installed_packages = *" ok installed $1;"* ]]; }

# The package `wesnoth-music` installs the newest music and pictures. Older versions are good enough.
has_art() {
    local folder version
    for folder in /usr/share/games/wesnoth/*; do
        version=${folder##*/}
        installed "wesnoth-$version-data" && installed "wesnoth-$version-music" && return
    done
    return 1
}

# install_packages NAME...: installs missing packages. Without root or sudo, prints the command that root has to run.
install_packages() {
    local missing="" package
    for package in "$@"; do
        installed "$package" || { [ "$package" = wesnoth-music ] && has_art; } || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    local root=""
    [ "$(id -u)" = 0 ] || root=sudo
    if [ -n "$root" ] && ! { command -v sudo >/dev/null && sudo true; }; then
        say "Packages are missing. Run this command as root, then start again as yourself:"
        say "apt-get update && apt-get install -y --no-install-recommends$missing"
        exit 1
    fi
    say "Installing:$missing"
    $root apt-get update -qq
    $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends -o APT::Status-Fd=1 $missing |
        sed -un 's/^[dp][lm]status:[^:]*:\([0-9]*\)[^:]*:/@ \1%  /p' | follow
}

# remove_empty FOLDER/ [TEST...]: removes empty files; false if there were none. After a power failure, files that were
# just written can be empty although the build has noted them as finished.
remove_empty() { [ -n "$(find "$@" -type f -empty -print -exec rm -f {} + 2>/dev/null)" ]; }

# jobs_of MEGABYTES: how many jobs of this size fit into the free memory, from one to the number of processors.
jobs_of() {
    local jobs processors
    jobs=$(awk -v size="$1" '/^MemAvailable:/ { print int($2 / 1024 / size) }' /proc/meminfo)
    processors=$(nproc)
    echo $((jobs < 1 ? 1 : jobs < processors ? jobs : processors))
}

# build PRESET: compiles what has changed. Starts from scratch if the old build is damaged or was made on another system.
build() {
    say "Building the game ($1)"
    local home programs="build/pelmix*" megabytes=300
    [ "$1" = release ] || { programs="build/$1/*/pelmix*"; megabytes=500; }  # tests need more memory to compile
    [ "$(cat "build/$1/system" 2>/dev/null)" = "$system" ] || rm -rf "build/$1"
    ! remove_empty "build/$1/" \( -name '*.o' -o -name '*.a' -o -name '*.ninja' \) || rm -rf "build/$1"
    # After a power failure, a program can also consist of zeros.
    LC_ALL=C grep -LZPas '[^\0]' build/pelmix* | xargs -0r rm -f || true
    # A system upgrade can replace a library. ninja would not notice if the new library's files are older than the build.
    [[ "$(ldd $programs 2>/dev/null)" != *"not found"* ]] || rm -rf "build/$1" $programs
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null || true)
    [ -f "build/$1/build.ninja" ] && [ "$home" -ef . ] || {
        cmake --fresh --preset "$1" >/dev/null
        echo "$system" >"build/$1/system"
    }
    NINJA_STATUS='@ %f of %t steps|' ninja -C "build/$1" -j "$(jobs_of $megabytes)" 2>&1 | sed -u 's/^\(@[^|]*\)|.*/\1/; /^ninja: [En]/d; /^-- /d' | follow
}

# Never touches `build/pack/packages`: it contains the updates that a server offers, and they exist nowhere else.
make_pack() {
    say "Making the resource pack"
    ! remove_empty build/pack/ -path build/pack/packages -prune -o || rm -f build/pack/.made
    tools/pack | sed -u 's/^  /@ /' | follow
}
