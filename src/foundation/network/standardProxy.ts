import type { ProxySettings } from './proxySettings.ts';

export type Variables = Readonly<Record<string, string | undefined>>;

/** The proxy named by the variables that most programs follow; null when they name none that can be used. */
export function standardProxyOf(env: Variables): Partial<ProxySettings> | null {
  const read = (name: string) => env[name.toLowerCase()] || env[name] || undefined;
  const plain = addressOf(read('HTTP_PROXY') ?? read('ALL_PROXY'));
  const secure = addressOf(read('HTTPS_PROXY')) ?? plain;
  return secure ? { HTTP_PROXY: plain, HTTPS_PROXY: secure, NO_PROXY: read('NO_PROXY') } : null;
}

/** People leave the scheme out, and other programs let them. */
function addressOf(text: string | undefined): string | undefined {
  if (!text) return undefined;
  const address = text.includes('://') ? text : `http://${text}`;
  return /^https?:$/.test(URL.parse(address)?.protocol ?? '') ? address : undefined;
}
