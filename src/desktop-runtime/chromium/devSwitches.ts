import { isLoopbackHostname } from '../../foundation/validate/webUrl.ts';
import type { Facts } from '../contract/facts.ts';

/** For developers and tests. A packaged app takes none of them. */
export interface DevSwitches {
  /** Lets a browser driver attach to the pages of the running app. */
  pagesPort: number | null;
  /** Serves the pages in place of the build, from this computer. */
  pagesServer: URL | null;
  /** As if the browser ignored our wish to do without its network process. */
  hasNetworkProcess: boolean;
  /** Holds all data in place of the user's own folders. */
  dataFolder: string | null;
}

/** The facts come back as these switches change them. */
export function readDevSwitches(facts: Facts, env: NodeJS.ProcessEnv): { dev: DevSwitches; facts: Facts } {
  if (facts.isPackaged)
    return { dev: { pagesPort: null, pagesServer: null, hasNetworkProcess: false, dataFolder: null }, facts };
  const port = Number(env.TAMB_DEV_PAGES_PORT || Number.NaN);
  const server = URL.parse(env.TAMB_DEV_SERVER_URL ?? '');
  const dev = {
    pagesPort: Number.isInteger(port) && port > 0 && port < 65_536 ? port : null,
    pagesServer: server && isLoopbackHostname(server.hostname) ? server : null,
    hasNetworkProcess: env.TAMB_DEV_NETWORK_PROCESS === '1',
    dataFolder: env.TAMB_DEV_DATA_DIR || null,
  };
  return { dev, facts: env.TAMB_DEV_HEADLESS === '1' ? { ...facts, display: 'headless' } : facts };
}
