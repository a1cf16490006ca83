import { isSwitchOn } from '../../foundation/model/addresses/clientEnvironment.ts';
import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';

/** A tenant's own backend and website, which the app then never leaves. */
export interface IsolatedDeployment {
  backendUrl: URL;
  /** True for a request that would leave the deployment. */
  refuses(url: URL | string): boolean;
}

/** Everybody's services are under these domains, so a name below them says nothing about its owner. */
const COMMERCIAL_DOMAINS: readonly string[] = ['mivren.invalid'];

export function isolatedDeploymentFromEnv(
  env: Readonly<Record<string, string | undefined>>,
): IsolatedDeployment | null {
  if (!isSwitchOn(env, 'TAMB_ISOLATED_DEPLOYMENT')) return null;
  const backendUrl = parseHttpUrl(env.TAMB_BACKEND_URL || env.MIVREN_API_BASE_URL);
  if (!backendUrl)
    throw new Error(
      "TAMB_ISOLATED_DEPLOYMENT=1 needs TAMB_BACKEND_URL or MIVREN_API_BASE_URL set to the deployment's http(s) backend",
    );
  if (!parseHttpUrl(env.TAMB_MIVREN_WEBSITE_URL || env.MIVREN_WEBSITE_URL))
    throw new Error(
      "TAMB_ISOLATED_DEPLOYMENT=1 needs TAMB_MIVREN_WEBSITE_URL or MIVREN_WEBSITE_URL set to the deployment's http(s) website",
    );

  const services = [env.MIVREN_STELLUN_BACKEND_URL, env.TAMB_MIVREN_WEBSITE_URL, env.MIVREN_WEBSITE_URL];
  const origins = new Set([backendUrl, ...services.map(parseHttpUrl)].map((url) => url?.origin));
  const domain = backendDomainOf(backendUrl);
  return {
    backendUrl,
    refuses(asked) {
      const url = URL.parse(String(asked));
      if (!url || isLocal(url)) return false;
      const { origin, protocol, hostname } = asHttp(url);
      if (origins.has(origin)) return false;
      return !(domain && protocol === backendUrl.protocol && hostname.endsWith(`.${domain}`));
    },
  };
}

/** The parent domain that a tenant's services share. */
export function backendDomainOf({ hostname }: URL): string | null {
  const [, ...parents] = hostname.split('.');
  const domain = parents.join('.');
  // An IP address has no parent domains, and a single label is a top-level domain.
  return parents.length > 1 && /[a-z]/.test(domain) && !COMMERCIAL_DOMAINS.includes(domain) ? domain : null;
}

const parseHttpUrl = (text: string | undefined): URL | null => {
  const url = URL.parse(text ?? '');
  return url && /^https?:$/.test(url.protocol) ? url : null;
};

/** This computer, and the app's own addresses, which the host answers itself. */
const isLocal = ({ hostname }: URL): boolean =>
  hostname === '' || isLoopbackHostname(hostname) || hostname.endsWith('.tamb.invalid');

/** A socket leaves the computer in the same way as the request that opens it. */
const asHttp = (url: URL): URL => new URL(url.href.replace(/^ws(?=s?:)/, 'http'));
