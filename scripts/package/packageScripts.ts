/**
 * What the package manager runs around an update, which removes the files of the build before. Open windows load their
 * parts when these are first needed, so those are put back beside the new ones, until the next update or the app's
 * removal.
 */
export function packageScripts(folder: string): Record<'preinst' | 'postinst' | 'prerm', string> {
  const inFolder = (script: string) => `#!/bin/sh
cd "${folder}" 2>/dev/null || exit 0
${script.trim()}
exit 0
`;
  return {
    preinst: inFolder(`
rm -rf .before
[ "$1" != upgrade ] || cp -al app .before`),
    postinst: inFolder(`
[ -d .before ] || exit 0
(cd .before && find . -type f) | while read -r file; do
  [ -e "app/$file" ] || echo "$file"
done > .kept
(cd .before && xargs -rd '\\n' -a ../.kept cp -l --parents -t ../app)
rm -rf .before`),
    prerm: inFolder(`
[ -e .kept ] || exit 0
(cd app && xargs -rd '\\n' -a ../.kept rm -f && find . -type d -empty -delete)
rm -f .kept`),
  };
}
