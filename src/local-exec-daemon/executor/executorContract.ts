import type { Instruments } from '../exec/context.ts';
import type { ExecutorRequest } from './executorRequest.ts';
import type { Respond } from './executorResponse.ts';
import type { RequestOrigin } from './requestOrigin.ts';

export interface LocalToolList {
  /** Tool ids. */
  computerUse: string[];
  device: { toolId: string; state: string; features: string[] }[];
}

export interface OriginExecutor {
  /** Settles when the request is done. `cancel` and `retire-approval` are never answered. */
  handle(request: ExecutorRequest, respond: Respond): Promise<void>;
}

/** The one object through which every request for this computer passes. */
export interface LocalExecutor {
  /** Cheap, and may be called for each request: what is in flight is kept by the origin's key. */
  forOrigin(origin: RequestOrigin): OriginExecutor;
  computerLabel: string;
  root: string;
  terminalsFolder: string;
  messages: { available: boolean };
  localTools(accountScope: string): Promise<LocalToolList>;
  deviceToolOffersAppConsent(toolId: string): boolean;
  localToolHelperName(): string | undefined;
  /** Ends whatever still runs, also in the background. */
  close(): Promise<void>;
}

/** What the service gives `createLocalExecutor` of `localExecutor.ts`. */
export interface LocalExecutorOptions {
  root: string;
  /** Name of this computer; by default the host name. */
  computerLabel?: string;
  maxFileBytes?: number;
  /** Holds settings, approvals, retirements and grants: see `readCurrentLocalToolSettings` and `localToolConsentPaths`. */
  userData: string;
  /** Holds the daemon's credentials. Hidden from file tools and confined commands, as `userData` is. */
  stateFolder?: string;
  aiToolConfigDirs: { claudeConfigDir?: string | undefined; codexHome?: string | undefined };
  /** Value of `TAMB_MAC_MAIL_TRANSPORT`. */
  macMailTransport?: string | undefined;
  /** Without them, nothing is measured. */
  instruments?: Instruments | undefined;
  /** True from the moment at which the account leaves or the daemon stops: nothing may start then. */
  isRetired(): boolean;
}
