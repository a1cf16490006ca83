/** The app's own variables, which may hold tokens, and those that steer the app's Node. */
const OURS = /^(_*(TAMB|MIVREN)_|NODE_(OPTIONS|COMPILE_CACHE|CHANNEL_))/i;
const PROXY = /proxy$/i;

/** What a command may see of the daemon's environment. */
export function commandEnvironment(env: NodeJS.ProcessEnv = process.env): Record<string, string> {
  const visible: Record<string, string> = {};
  for (const [name, value] of Object.entries(env)) {
    if (value === undefined || OURS.test(name)) continue;
    visible[name] = PROXY.test(name) ? withoutCredentials(value) : value;
  }
  return visible;
}

/** Also for an address without a scheme, or with a password that no URL parser would take. */
const withoutCredentials = (address: string) => address.replace(/^(\w+:\/\/)?.*@/s, '$1');
