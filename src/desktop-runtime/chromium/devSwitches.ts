import type { Facts } from '../contract/facts.ts';

/** For developers and tests. A packaged app takes none of them. */
export interface DevSwitches {
  /** Lets a browser driver attach to the pages of the running app. */
  pagesPort: number | null;
  isHeadless: boolean;
  /** As under a browser that ignores our wish to do without that process. */
  hasNetworkProcess: boolean;
  /** Holds all data in place of the user's own folders. */
  dataFolder: string | null;
}

export function readDevSwitches(facts: Facts, env: NodeJS.ProcessEnv): DevSwitches {
  if (facts.isPackaged)
    return { pagesPort: null, isHeadless: false, hasNetworkProcess: false, dataFolder: null };
  const port = Number(env.TAMB_DEV_PAGES_PORT || Number.NaN);
  return {
    pagesPort: Number.isInteger(port) && port > 0 && port < 65_536 ? port : null,
    isHeadless: env.TAMB_DEV_HEADLESS === '1',
    hasNetworkProcess: env.TAMB_DEV_NETWORK_PROCESS === '1',
    dataFolder: env.TAMB_DEV_DATA_DIR || null,
  };
}
