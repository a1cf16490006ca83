import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { root } from '../build/root.ts';
import { Problem } from './problem.ts';

export interface LocalCloudProcess {
  /** What the app's environment needs in order to talk to this cloud. */
  settings: Record<string, string>;
  /** Address at which the cloud's behaviour is changed. */
  control: string;
  /** Hears of each link by which a page leads back to the app. */
  onLink(take: (link: string) => void): void;
  stop(): void;
}

/**
 * Its world outlives it, so that tomorrow's start finds today's conversation. Starts side by side share one cloud, which
 * ends with the last of them.
 */
export async function startLocalCloud(): Promise<LocalCloudProcess> {
  const stateFolder = join(
    process.env.XDG_STATE_HOME || join(homedir(), '.local/state'),
    'orvo-bot-local-cloud',
  );
  const entry = join(root, 'src/local-cloud/main.ts');
  const args = ['--disable-warning=ExperimentalWarning', entry, '--attached', '--state', stateFolder];
  const cloud = spawn(process.execPath, args, {
    // A group of its own, so that Ctrl+C ends the app first.
    detached: true,
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  const lines = createInterface(cloud.stdout);
  const ready = once(lines, 'line') as Promise<[string]>;
  const ended = once(cloud, 'close').then(() => {
    throw new Problem('The local cloud stopped before it was ready. See its error message above.');
  });
  const [line] = await Promise.race([ready, ended]);
  ended.catch(() => {});
  const addresses = JSON.parse(line) as Record<'backend' | 'website' | 'gateway' | 'control', string>;
  return {
    settings: {
      TAMB_BACKEND_URL: addresses.backend,
      TAMB_MIVREN_WEBSITE_URL: addresses.website,
      TAMB_DEV_EGRESS_TUNNEL_PORT: new URL(addresses.gateway).port,
      TAMB_PREPAID_EDGE_URL: addresses.backend,
      TAMB_DEV_SITES_URL: `${addresses.website}/sites`,
      TAMB_UPDATE_FEED_BASE_URL: `${addresses.backend}/updates`,
      TAMB_DISABLE_UPDATES: process.env.TAMB_DISABLE_UPDATES ?? '1',
      TAMB_DISABLE_TELEMETRY: process.env.TAMB_DISABLE_TELEMETRY ?? '1',
    },
    control: addresses.control,
    onLink: (take) => void lines.on('line', take),
    stop() {
      cloud.stdin.end();
      // It may go on for others, and mustn't keep this process waiting.
      cloud.stdout.destroy();
      cloud.unref();
    },
  };
}
