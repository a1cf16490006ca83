import { once } from 'node:events';
import { generateSchema } from './build/schema.ts';
import { startLocalCloud } from './system/localCloud.ts';
import { runScript } from './system/problem.ts';

/** Runs the local cloud by itself, for an app that was installed from a package. */
await runScript(async () => {
  generateSchema();
  const { settings, control, stop } = await startLocalCloud();
  // Packaged apps don't listen to development's settings, and take this cloud's updates.
  const variables = Object.entries(settings).filter(([name]) => !/^TAMB_(?:DEV_|DISABLE_UPDATES)/.test(name));
  console.log(`To use this cloud with an installed app, start the app with:\n
env ${variables.map(([name, value]) => `${name}=${value}`).join(' ')} orvo-bot\n
To change how the cloud behaves, use “curl -d '{}' ADDRESS/setHabits” with this ADDRESS: ${control}\n
Press Ctrl+C to stop the cloud.`);
  await Promise.race([once(process, 'SIGINT'), once(process, 'SIGTERM')]);
  stop();
});
