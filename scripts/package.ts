import { mkdirSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import { isTambUpdateTrack, UPDATE_TRACKS } from '../src/contracts/host/updateStatus.ts';
import { isReleaseVersion } from '../src/main-app/desktop/updates/versions.ts';
import { buildFolder, root } from './build/root.ts';
import { makeAppFolder } from './package/appFolder.ts';
import { makeDeb } from './package/deb.ts';
import { makeSingleFile } from './package/singleFile.ts';
import { readJson } from './package/runtimePackages.ts';
import { Problem, runScript } from './system/problem.ts';

/** Makes what people install: the app as a folder, and of that a Debian package and a single file. */
await runScript(async () => {
  const { values } = parseArgs({
    options: { version: { type: 'string' }, track: { type: 'string', default: 'stable' } },
  });
  const { version = String(readJson(root).version), track } = values;
  if (!isReleaseVersion(version))
    throw new Problem(`“${version}” isn’t a valid version. Write it like 1.2.3.`);
  if (!isTambUpdateTrack(track))
    throw new Problem(`There is no update track “${track}”. Use one of: ${UPDATE_TRACKS.join(', ')}`);

  const packages = join(buildFolder, 'packages');
  mkdirSync(packages, { recursive: true });
  const folder = join(packages, 'orvo-bot');
  rmSync(folder, { recursive: true, force: true });
  await makeAppFolder(folder, { version, track });
  const tell = (made: string) => console.log(relative(process.cwd(), made));
  tell(folder);
  tell(makeSingleFile(folder, packages, version));
  // Last, since only some systems can make it.
  tell(await makeDeb(folder, packages, version));
  console.log(
    'To sign in, the installed app needs TAMB_BACKEND_URL and TAMB_MIVREN_WEBSITE_URL. To try it with the local cloud, run: npm run cloud',
  );
});
