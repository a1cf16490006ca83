/**
 * What the package manager runs around an update, which removes the files of the previous build. Open windows load
 * their parts only when these are first needed, so the old files are put back beside the new ones. The next update
 * removes them, unless the app has been running since before this one: closed into the tray, it may do so for weeks.
 */
export function packageScripts(folder: string): Record<'preinst' | 'postinst' | 'prerm', string> {
  const inFolder = (script: string) => `#!/bin/sh
cd "${folder}" 2>/dev/null || exit 0
${script.trim()}
exit 0
`;
  return {
    preinst: inFolder(`
[ "$1" != upgrade ] || (mkdir -p .before && cp -alf app/. .before)`),
    postinst: inFolder(`
[ -d .before ] || exit 0
(cd .before && find . -type f) | while read -r file; do
  [ -e "app/$file" ] || echo "$file"
done > .kept
(cd .before && xargs -rd '\\n' -a ../.kept cp -l --parents -t ../app)
rm -rf .before`),
    prerm: inFolder(`
rm -rf .before
[ -e .kept ] || exit 0
if [ "$1" = upgrade ] && ls -l /proc/[0-9]*/exe 2>/dev/null | grep -qF " $(pwd -P)/node (deleted)"; then
  mkdir .before
  (cd app && xargs -rd '\\n' -a ../.kept cp -l --parents -t ../.before)
fi
(cd app && xargs -rd '\\n' -a ../.kept rm -f && find . -type d -empty -delete)
rm -f .kept`),
  };
}
