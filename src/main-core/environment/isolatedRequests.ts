import type { Partition } from '../../desktop-runtime/contract/guests.ts';
import type { Stop } from '../../foundation/ports/listeners.ts';
import type { IsolatedDeployment } from './isolatedDeployment.ts';

export interface IsolatedRequestsOptions {
  log: (line: string) => void;
  deployment: IsolatedDeployment;
  onSessionCreated: (guard: (session: Pick<Partition, 'judgeRequest'>) => void) => Stop;
}

export interface IsolatedRequests {
  /** For the host's own requests, redirects among them. Logs the first refusal of each origin. */
  refuses(url: URL | string): boolean;
  guardSession(session: Pick<Partition, 'judgeRequest'>): void;
}

const GUARDED_PATTERNS = ['http://*', 'https://*', 'ws://*', 'wss://*'];

/** Keeps host and pages inside the deployment. Sessions that are made later are guarded too. */
export function refuseIsolatedRequests(options: IsolatedRequestsOptions): IsolatedRequests {
  const { log, deployment, onSessionCreated } = options;
  const logged = new Set<string>();

  const refuses = (url: URL | string) => {
    if (!deployment.refuses(url)) return false;
    const { origin } = new URL(url);
    if (!logged.has(origin)) log(`[tamb] isolated-deployment: refused request origin=${origin}`);
    logged.add(origin);
    return true;
  };
  const guardSession = (session: Pick<Partition, 'judgeRequest'>) => {
    session.judgeRequest(GUARDED_PATTERNS, (url) => !refuses(url));
  };
  onSessionCreated(guardSession);
  return { refuses, guardSession };
}
