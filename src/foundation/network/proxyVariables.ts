import type { Variables } from './standardProxy.ts';

const PROXY = /proxy$/i;

const entriesOf = (env: Variables) =>
  Object.entries(env).filter((entry): entry is [string, string] => entry[1] !== undefined);

/** Picks the variables that name a proxy, with their passwords. */
export const proxyVariablesOf = (env: Variables): Record<string, string> =>
  Object.fromEntries(entriesOf(env).filter(([name]) => PROXY.test(name)));

/** Also works for an address without a scheme, or with a password that no URL parser would take. */
export const withoutProxyPasswords = (env: Variables): Record<string, string> =>
  Object.fromEntries(
    entriesOf(env).map(([name, value]) => [
      name,
      PROXY.test(name) ? value.replace(/^(\w+:\/\/)?.*@/s, '$1') : value,
    ]),
  );
