import type { McpAppResourceMeta } from '../../foundation/model/connectors/mcpApps.ts';
import { isNonPublicHost } from '../../foundation/network/publicAddresses.ts';

export type McpAppDomains = NonNullable<McpAppResourceMeta['csp']>;

/** A host of the web, or all below one: `https://a.example`, `wss://*.b.example:8443`. */
const SOURCE = /^(?:https|wss):\/\/(\*\.(?=[^.]+\.[^.]))?([\w.-]+)(?::\d{1,5})?\/?$/;

/** What an app asks for becomes part of its policy, so only plain public hosts pass. */
const sourcesOf = (declared: readonly string[] = []): string[] =>
  declared.filter((domain) => {
    const [, , host = ''] = SOURCE.exec(domain) ?? [];
    return host !== '' && !isNonPublicHost(host.toLowerCase());
  });

export function buildMcpAppCsp(domains: McpAppDomains): string {
  const [connect, resource, frame, base] = [
    domains.connectDomains,
    domains.resourceDomains,
    domains.frameDomains,
    domains.baseUriDomains,
  ].map(sourcesOf) as [string[], string[], string[], string[]];
  const directives = [
    ['default-src', "'none'"],
    ['script-src', "'self'", "'unsafe-inline'", ...resource],
    ['style-src', "'self'", "'unsafe-inline'", ...resource],
    ['connect-src', "'self'", ...connect],
    ['img-src', "'self'", 'data:', ...resource],
    ['font-src', "'self'", ...resource],
    ['media-src', "'self'", 'data:', ...resource],
    ['worker-src', "'self'", 'blob:'],
    ['frame-src', ...orElse(frame, "'none'")],
    ['object-src', "'none'"],
    ['base-uri', ...orElse(base, "'self'")],
  ];
  return directives.map((directive) => directive.join(' ')).join('; ');
}

const orElse = (sources: readonly string[], source: string) => (sources.length > 0 ? sources : [source]);
