import type { Stop } from '../../foundation/ports/listeners.ts';
import type { Port } from '../../foundation/ports/port.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { BridgeChannels } from './channels.ts';

/**
 * An empty page that no window shows, for work on what strangers have made, such as their pictures. Whoever takes it
 * over has gained nothing: it has no network, nothing of the app's, and a store that ends with it.
 */
export interface HiddenPage {
  readonly isGone: boolean;
  /** Settles when its script has run. Rejects when that throws, or when there is no page. */
  readonly whenReady: Promise<void>;
  /** Waits until the page is ready. A page that is gone gets nothing, and the ports close. */
  tell(channel: string, value: Value, ports?: Port[]): void;
  /** Tells nothing when the host itself closes the page. */
  onProcessGone(fn: () => void): Stop;
  close(): void;
}

/** What the page's script finds. */
export type HiddenPageBridge = Pick<BridgeChannels, 'onTold'>;

export interface HiddenPages {
  /** The script is a classic one. */
  open(script: string): HiddenPage;
}
