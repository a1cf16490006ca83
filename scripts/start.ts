import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { HOST_ALLOCATOR } from '../src/foundation/system/hostAllocator.ts';
import { appEntryOf, buildApp } from './build/buildApp.ts';
import { ensureDisplay } from './system/display.ts';
import { startLocalCloud } from './system/localCloud.ts';
import { runScript } from './system/problem.ts';
import { appPrograms, ensureSystemPrograms } from './system/systemPackages.ts';

/** Opens the app, with the local cloud behind it unless a backend is configured. */
await runScript(async () => {
  await ensureDisplay();
  ensureSystemPrograms(...appPrograms);
  const entry = appEntryOf(await buildApp());
  const cloud = process.env.TAMB_BACKEND_URL ? null : await startLocalCloud();
  const launch = (...args: string[]) =>
    spawn(process.execPath, [...process.execArgv, entry, ...args], {
      env: { ...process.env, ...HOST_ALLOCATOR, ...cloud?.settings },
      stdio: 'inherit',
    });
  const app = launch(...process.argv.slice(2));
  // A second start hands it to the first.
  cloud?.onLink(launch);
  // The app hears Ctrl+C as well, and ends in its own order; the cloud serves it until then.
  process.on('SIGINT', () => {});
  process.on('SIGTERM', () => app.kill('SIGTERM'));
  const [code] = (await once(app, 'exit')) as [number | null];
  cloud?.stop();
  return code ?? 1;
});
