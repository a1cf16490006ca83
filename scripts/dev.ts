import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { build } from 'vite';
import { hostBuild, hostFolder } from './build/hostBuild.ts';
import { pagesBuild } from './build/pagesBuild.ts';
import { generateSchema } from './build/schema.ts';
import { ensureDisplay } from './system/display.ts';
import { startLocalCloud } from './system/localCloud.ts';
import { runScript } from './system/problem.ts';
import { appPrograms, ensureSystemPrograms } from './system/systemPackages.ts';

/** Rebuilds while you edit, and starts the app anew after each build. */
await runScript(async () => {
  await ensureDisplay();
  ensureSystemPrograms(...appPrograms);
  generateSchema();
  const cloud = process.env.TAMB_BACKEND_URL ? null : await startLocalCloud();
  let app: ChildProcess | null = null;
  let restarting = Promise.resolve();

  const isRunning = (process: ChildProcess | null): process is ChildProcess =>
    process?.exitCode === null && process.signalCode === null;
  const launch = (...args: string[]) =>
    spawn(process.execPath, [...process.execArgv, join(hostFolder, 'boot.js'), ...args], {
      env: { ...process.env, ...cloud?.settings },
      stdio: 'inherit',
    });
  // A second start hands it to the first. An app that another command opened gets it from there.
  cloud?.onLink((link) => isRunning(app) && launch(link));
  const restart = async () => {
    if (isRunning(app)) {
      app.kill();
      await once(app, 'exit');
    }
    app = launch(...process.argv.slice(2));
  };
  const watch = async (config: ReturnType<typeof hostBuild>) => {
    const watcher = await build({ ...config, build: { ...config.build, watch: {} } });
    if (!('on' in watcher)) return;
    await new Promise<void>((firstBuilt) => {
      watcher.on('event', (event) => {
        if (event.code === 'ERROR') console.error(event.error.message);
        if (event.code !== 'END') return;
        firstBuilt();
        restarting = restarting.then(() => (app ? restart() : undefined));
      });
    });
  };

  await Promise.all([watch(hostBuild({ isPackaged: false })), watch(pagesBuild({ isPackaged: false }))]);
  await restart();
  await once(process, 'SIGINT');
  cloud?.stop();
});
