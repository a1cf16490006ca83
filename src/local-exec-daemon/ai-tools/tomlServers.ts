import { itemOf, type SetupItem } from './setup.ts';

const SERVER_HEADER = /^\[\s*mcp_servers\s*\.\s*(?:"([^"]+)"|'([^']+)'|([\w-]+))\s*(\.[^\]]*)?\]/;
const TRANSPORT_KEY = /^(?:transport|type)\s*=\s*["']([^"']*)["']/;
const URL_KEY = /^url\s*=/;
const TRANSPORTS = new Map([
  ['stdio', 'stdio'],
  ['sse', 'sse'],
  ['http', 'http'],
  ['streamable_http', 'http'],
  ['streamable-http', 'http'],
]);

/** The names and transports of the MCP servers. No other value is looked at. */
export function readTomlServers(toml = ''): SetupItem[] {
  const transports = new Map<string, string>();
  let current: string | undefined;
  for (const line of toml.split(/\r?\n/).map((raw) => raw.trim())) {
    if (line.startsWith('[')) {
      const [, doubleQuoted, singleQuoted, bare, subTable] = SERVER_HEADER.exec(line) ?? [];
      const name = doubleQuoted ?? singleQuoted ?? bare;
      current = subTable === undefined ? name : undefined;
      if (current !== undefined && !transports.has(current)) transports.set(current, 'unknown');
    } else if (current !== undefined) {
      const named = TRANSPORT_KEY.exec(line)?.[1];
      if (named !== undefined) transports.set(current, TRANSPORTS.get(named.toLowerCase()) ?? 'unknown');
      else if (URL_KEY.test(line)) transports.set(current, 'http');
    }
  }
  return [...transports].map(([name, excerpt]) => ({ ...itemOf('mcp_server', name), excerpt }));
}
