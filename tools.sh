# Shared by ./play and ./test: installs what is missing and builds. Sourced, not run.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")"

# Where a release has no clang-19, its own clang will do, which is newer.
packages=(clang-19 cmake ninja-build ccache mold pkg-config ca-certificates libsdl2-dev libsdl2-image-dev
    libfreetype-dev libgles-dev libegl-mesa0 libgl1-mesa-dri libbox2d-dev libopenal-dev libsndfile1-dev
    nlohmann-json3-dev libcurl4-openssl-dev libgtest-dev libbenchmark-dev librsvg2-dev libpng-dev libzstd-dev sox python3
    fonts-dejavu-core fonts-motoya-l-maruberi)

install_packages() {
    if ! command -v dpkg-query >/dev/null; then
        [ -e "build/asked_${0##*/}" ] && return
        echo "This isn't Debian or Ubuntu. The town needs what these packages hold there: ${packages[*]}"
        mkdir -p build && touch "build/asked_${0##*/}"
        return
    fi
    local missing=() package clang
    clang=$(dpkg-query -W -f '${Version}' clang 2>/dev/null) || true
    if ! command -v clang++-19 >/dev/null && dpkg --compare-versions "$clang" ge 1:20; then
        packages=("${packages[@]/-19/}")
    fi
    for package in "${packages[@]}"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
    done
    [ ${#missing[@]} = 0 ] && return
    echo "Installing ${missing[*]}"
    local root=()
    [ "$(id -u)" = 0 ] || root=(sudo)
    "${root[@]}" apt-get update -qq
    apt-cache show clang-19 >/dev/null 2>&1 || missing=("${missing[@]/-19/}")
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# Of lines that begin with how far it is (" 42% …") it shows one for each tenth, and all that matters of others.
show_progress() {
    local done=$1 tenth=0 line
    while IFS= read -r line; do
        if [[ $line =~ ^\ *([0-9]+)%\  ]]; then
            ((BASH_REMATCH[1] / 10 <= tenth)) || { tenth=$((BASH_REMATCH[1] / 10)); echo "${tenth}0% $done"; }
        elif [[ ! $line =~ ^ninja:\ (Entering|no\ work) ]]; then
            printf '%s\n' "$line"
        fi
    done
}

# Names the sources that somebody works on, so that they are compiled one by one and not in batches (cmake/batches.cmake).
# Where many are new, as after a merge, batches are quicker. With in_batches set none is compiled alone, as on a fresh
# checkout: two functions of one name only meet in a batch.
note_edits() {
    local folder=$1 edited=()
    [ -e "$folder/built" ] || return 0
    if [ -n "${in_batches:-}" ]; then
        [ ! -s "$folder/edited" ] || : >"$folder/edited"
        return
    fi
    mapfile -t edited < <(find "$PWD/src" "$PWD/tests" -name '*.cpp' -newer "$folder/built" | grep -vxFf "$folder/edited")
    [ ${#edited[@]} = 0 ] || [ ${#edited[@]} -gt 8 ] || printf '%s\n' "${edited[@]}" >>"$folder/edited"
}

# build_town FOLDER TARGET [CMAKE OPTIONS …]
build_town() {
    local folder=$1 target=$2
    shift 2
    [ -e "$folder/build.ninja" ] || cmake -S . -B "$folder" -G Ninja "$@" >/dev/null
    note_edits "$folder"
    touch "$folder/begun"
    local jobs=${TOWN_JOBS:+-j$TOWN_JOBS}  # as many as there are cores, unless others need some
    export NINJA_STATUS="%p "
    if [ -t 1 ]; then ninja $jobs -C "$folder" "$target"
    else ninja $jobs -C "$folder" "$target" | show_progress built; fi
    mv "$folder/begun" "$folder/built"
}
