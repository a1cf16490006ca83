import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { APP_NAME, isPackagedBuild } from '../contracts/boot/app.ts';

/**
 * Where the runtime will most likely keep the app's data. It decides only after it has been loaded itself, and a
 * wrong guess costs a compilation.
 */
export function guessDataFolder(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): string {
  if (!isPackagedBuild && env.TAMB_DEV_DATA_DIR) return env.TAMB_DEV_DATA_DIR;
  const { XDG_CONFIG_HOME: config = '', APPDATA: roaming } = env;
  const home = homedir();
  if (platform === 'win32' && roaming) return join(roaming, APP_NAME);
  if (platform === 'darwin') return join(home, 'Library/Application Support', APP_NAME);
  return join(isAbsolute(config) ? config : join(home, '.config'), APP_NAME);
}
