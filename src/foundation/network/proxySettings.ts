/** A proxy under the variable names that programs look for, so that child processes can be given it too. */
export interface ProxySettings {
  HTTP_PROXY: string;
  HTTPS_PROXY: string;
  NO_PROXY?: string;
}

/** Null for an address that names no proxy. */
export function proxySettingsOf(address: string, bypass = ''): ProxySettings | null {
  const url = URL.parse(address);
  if (!url || !/^https?:$/.test(url.protocol) || url.hostname === '') return null;
  return { HTTP_PROXY: address, HTTPS_PROXY: address, ...(bypass && { NO_PROXY: bypass }) };
}

export interface ParsedPacResult {
  /** Null for a direct connection. */
  env: ProxySettings | null;
  sawSocks: boolean;
}

/** Takes the first usable entry of a text such as "PROXY proxy:8080; DIRECT". */
export function parsePacResult(text: string): ParsedPacResult {
  let sawSocks = false;
  for (const entry of text.split(';')) {
    const [keyword = '', address = ''] = entry.trim().split(/\s+/, 2);
    const kind = keyword.toUpperCase();
    if (kind === 'DIRECT') break;
    if (kind.startsWith('SOCKS')) sawSocks = true;
    if (kind !== 'PROXY' && kind !== 'HTTPS') continue;
    const env = proxySettingsOf(`${kind === 'PROXY' ? 'http' : 'https'}://${address}`);
    if (env) return { env, sawSocks };
  }
  return { env: null, sawSocks };
}
