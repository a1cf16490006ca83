import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { buildApp } from './build/buildApp.ts';
import { hostFolder } from './build/hostBuild.ts';
import { runScript } from './system/problem.ts';
import { browser, ensureSystemPrograms } from './system/systemPackages.ts';

/** Opens the page that shows every control, surface, avatar and mascot in each state. */
await runScript(async () => {
  ensureSystemPrograms(browser);
  await buildApp();
  const env = { ...process.env, TAMB_DEV_PAGE: 'gallery' };
  return (
    spawnSync(process.execPath, [...process.execArgv, join(hostFolder, 'boot.js')], { env, stdio: 'inherit' })
      .status ?? 1
  );
});
