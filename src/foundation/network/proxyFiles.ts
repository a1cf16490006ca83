import { readFileSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { attemptSync } from '../attemptSync.ts';
import { parseJsonOrUndefined } from '../validate/json.ts';
import { isUnknownRecord } from '../validate/records.ts';
import type { ProxyWishes } from './proxyMode.ts';
import type { Variables } from './standardProxy.ts';

const FILE = join('orvo-bot', 'network.json');

/** Reads a file such as `{ "systemProxy": true }`. One that can't be read asks for nothing. */
function asksForSystemProxy(path: string): boolean {
  const text = attemptSync(() => readFileSync(path, 'utf8'));
  const wishes = text.ok ? parseJsonOrUndefined(text.value) : undefined;
  return isUnknownRecord(wishes) && wishes.systemProxy === true;
}

/**
 * What the two files say of the proxy: the one of the computer's administrator, and the user's own. An app that the
 * desktop starts gets no variables from a shell.
 */
export function readProxyFiles(env: Variables): Required<Omit<ProxyWishes, 'env'>> {
  const { HOME: home, XDG_CONFIG_HOME: config = '' } = env;
  const own = isAbsolute(config) ? config : home && join(home, '.config');
  return {
    managed: asksForSystemProxy(join('/etc', FILE)),
    file: own ? asksForSystemProxy(join(own, FILE)) : false,
  };
}
