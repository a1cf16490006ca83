import { execFile } from 'node:child_process';
import { type Clock, realClock } from '../clock.ts';
import { proxyFromSettings } from './bypassList.ts';
import { authorityOf } from './hosts.ts';
import type { ProxySettings } from './proxySettings.ts';
import { standardProxyOf, type Variables } from './standardProxy.ts';

/** Answers in the language of proxy auto-configuration, such as "DIRECT". */
export type ProxyFor = (url: string) => Promise<string>;

/**
 * The desktop's settings are read again after this time: people who take the computer home from the office change the
 * proxy there, and not in the app.
 */
const DESKTOP_SETTINGS_HOLD_MS = 10_000;

/** The system's proxy is the one of the standard variables, else the one entered in the desktop's settings. */
export function createSystemProxy(env: Variables, clock: Clock = realClock): ProxyFor {
  const standard = standardProxyOf(env);
  let desktop: { proxy: Promise<Partial<ProxySettings> | null>; readAtMs: number } | undefined;
  const readDesktop = () => {
    const now = clock.monotonicNow();
    if (!desktop || now - desktop.readAtMs >= DESKTOP_SETTINGS_HOLD_MS)
      desktop = { proxy: listDesktopSettings(env).then(desktopProxyOf), readAtMs: now };
    return desktop.proxy;
  };
  return async (url) => {
    const proxy = proxyFromSettings(standard ?? (await readDesktop()), new URL(url));
    if (!proxy) return 'DIRECT';
    const user = proxy.username && `${proxy.username}:${proxy.password}@`;
    return `${proxy.protocol === 'https:' ? 'HTTPS' : 'PROXY'} ${user}${authorityOf(proxy)}`;
  };
}

const SCHEMA = 'org.gnome.system.proxy';

/** Empty on a desktop that keeps no such settings. */
const listDesktopSettings = (env: Variables) =>
  new Promise<string>((resolve) => {
    execFile('gsettings', ['list-recursively', SCHEMA], { env, timeout: 3000 }, (_, list) => resolve(list));
  });

/** Each line is a schema, a key and a value, such as "org.gnome.system.proxy.https host 'proxy'". */
function desktopProxyOf(list: string): Partial<ProxySettings> | null {
  const read = (key: string) => {
    const line = list.split('\n').find((one) => one.startsWith(`${SCHEMA}${key} `)) ?? '';
    return line.slice(SCHEMA.length + key.length).replaceAll(/@as|['[\] ]/g, '');
  };
  const addressOf = (scheme: string) =>
    read(`.${scheme} host`) && `${read(`.${scheme} host`)}:${read(`.${scheme} port`)}`;
  if (read(' mode') !== 'manual') return null;
  return standardProxyOf({
    HTTP_PROXY: addressOf('http'),
    HTTPS_PROXY: addressOf('https'),
    NO_PROXY: read(' ignore-hosts'),
  });
}
