import { join } from 'node:path';
import { build } from 'vite';
import { hostBuild, hostFolder } from './hostBuild.ts';
import { pagesBuild, pagesFolder } from './pagesBuild.ts';
import { makeFolder, publish } from './publish.ts';
import { generateSchema } from './schema.ts';
import { isUpToDate, keepStamp, stampOf } from './stamp.ts';

const shared = ['scripts/build', 'package-lock.json'];

/** Builds what changed since the last time: nothing, on an ordinary start. */
export async function buildApp(options: { isPackaged: boolean } = { isPackaged: false }): Promise<void> {
  generateSchema();
  const stamp = stampOf(['src', ...shared]);
  stamp.text += options.isPackaged ? ':packaged' : '';
  if (isUpToDate('app', stamp, hostFolder) && isUpToDate('app', stamp, pagesFolder)) return;
  console.log('Building…');
  const folder = makeFolder();
  const { NODE_ENV } = process.env;
  await Promise.all([
    build(hostBuild({ ...options, outDir: join(folder, 'host') })),
    build(pagesBuild({ ...options, outDir: join(folder, 'pages') })),
  ]);
  // The bundler marks the whole process as a production one, which later steps would inherit.
  if (NODE_ENV === undefined) delete process.env.NODE_ENV;
  publish(folder, ['host', 'pages']);
  keepStamp('app', stamp);
}
