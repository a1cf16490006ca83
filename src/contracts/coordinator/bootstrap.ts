import { isNonEmptyText } from '../../foundation/validate/bounded.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { rpcRecord, rpcString } from '../../foundation/validate/rpcValidator.ts';

const variables = rpcRecord(rpcString());

/** The host's first message: this record as `bootstrap`, with the ports for control, page data and host data. */
export interface CoordinatorBootstrap {
  processConfig: {
    appVersion: string;
    isPackaged: boolean;
    dataDir: string;
    /** The variables that name a proxy. In the coordinator's environment they lack their passwords. */
    proxies: Record<string, string>;
  };
}

export interface BootstrapRejection {
  code: 'malformed-frame';
  detail: string;
}

/** Marks a later message of the host, which brings one more page's port. */
export const RENDERER_PORT_MARKER = { attachRendererPort: true } as const;

/** Over a bare process channel, frames of these two travel in an envelope; the pages' frames travel as they are. */
export const SHARED_CHANNELS = { control: 'control', mainData: 'main-data' } as const;

export const COORDINATOR_EXIT_CODES = { settledClean: 0, fault: 1, bootstrapRejected: 2 } as const;

export function parseCoordinatorBootstrap(
  value: unknown,
): { accepted: true; bootstrap: CoordinatorBootstrap } | { accepted: false; rejection: BootstrapRejection } {
  const config = isUnknownRecord(value) ? value.processConfig : undefined;
  if (!isUnknownRecord(config)) return rejected('must be an object');
  const { appVersion, isPackaged, dataDir } = config;
  if (!isNonEmptyText(appVersion)) return rejected('must be a non-empty string', '.appVersion');
  if (typeof isPackaged !== 'boolean') return rejected('must be a boolean', '.isPackaged');
  if (!isNonEmptyText(dataDir)) return rejected('must be a non-empty string', '.dataDir');
  const proxies = variables.check(config.proxies, []);
  if (!proxies.ok) return rejected('must be a record of strings', '.proxies');
  return {
    accepted: true,
    bootstrap: { processConfig: { appVersion, isPackaged, dataDir, proxies: proxies.value } },
  };
}

const rejected = (rule: string, member = '') => ({
  accepted: false as const,
  rejection: {
    code: 'malformed-frame' as const,
    detail: `bootstrap.processConfig${member} ${rule}`,
  },
});
