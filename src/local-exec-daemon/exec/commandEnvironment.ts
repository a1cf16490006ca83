import { delimiter, isAbsolute } from 'node:path';
import { withoutProxyPasswords } from '../../foundation/network/proxyVariables.ts';

/** The app's own variables, and those that steer the app's Node. */
const OURS = /^(_*(TAMB|MIVREN)_|NODE_(OPTIONS|COMPILE_CACHE|CHANNEL_))/i;

/** What a command may see of the daemon's environment. */
export const commandEnvironment = (env: NodeJS.ProcessEnv = process.env): Record<string, string> =>
  Object.fromEntries(Object.entries(withoutProxyPasswords(env)).filter(([name]) => !OURS.test(name)));

/**
 * For programs that run unconfined in a workspace. An entry such as `node_modules/.bin`, or an empty one, would let
 * them load what a confined command has left there.
 */
export function withAbsoluteSearchPaths(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const absolute = (list = '') => list.split(delimiter).filter(isAbsolute).join(delimiter) || undefined;
  return { ...env, PATH: absolute(env.PATH), LD_LIBRARY_PATH: absolute(env.LD_LIBRARY_PATH) };
}
