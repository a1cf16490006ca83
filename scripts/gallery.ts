import { spawnSync } from 'node:child_process';
import { appEntryOf, buildApp } from './build/buildApp.ts';
import { ensureDisplay } from './system/display.ts';
import { runScript } from './system/problem.ts';
import { appPrograms, ensureSystemPrograms } from './system/systemPackages.ts';

/** Opens the page that shows every control, surface, avatar and mascot in each state. */
await runScript(async () => {
  await ensureDisplay();
  ensureSystemPrograms(...appPrograms);
  const entry = appEntryOf(await buildApp());
  const env = { ...process.env, TAMB_DEV_PAGE: 'gallery' };
  return spawnSync(process.execPath, [...process.execArgv, entry], { env, stdio: 'inherit' }).status ?? 1;
});
