import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { startLocalCloud } from '../src/local-cloud/startLocalCloud.ts';
import { appEntryOf, buildApp } from './build/buildApp.ts';
import { ensureDisplay } from './system/display.ts';
import { runScript } from './system/problem.ts';
import { appPrograms, ensureSystemPrograms } from './system/systemPackages.ts';

/** Opens the page that shows every control, surface, avatar and mascot in each state. */
await runScript(async () => {
  await ensureDisplay();
  ensureSystemPrograms(...appPrograms);
  const entry = appEntryOf(await buildApp());
  // The gallery asks nothing of the cloud but the partner's billing. What is bought there ends with it.
  const cloud = await startLocalCloud();
  const app = spawn(process.execPath, [...process.execArgv, entry], {
    env: { ...process.env, TAMB_DEV_PAGE: 'gallery', TAMB_PREPAID_EDGE_URL: cloud.addresses.backend },
    stdio: 'inherit',
  });
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => app.kill('SIGTERM'));
  const [code] = (await once(app, 'exit')) as [number | null];
  await cloud.stop();
  return code ?? 1;
});
