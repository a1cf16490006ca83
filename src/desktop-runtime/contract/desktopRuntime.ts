import type { Channels } from './channels.ts';
import type { Facts } from './facts.ts';
import type { Gate } from './gate.ts';
import type { GuestHost, Partitions } from './guests.ts';
import type { HiddenPages } from './hiddenPages.ts';
import type { Life } from './life.ts';
import type { Pictures } from './pictures.ts';
import type { Ports } from './ports.ts';
import type { Schemes } from './schemes.ts';
import type { Secrets } from './secrets.ts';
import type { SiteWindows } from './siteWindows.ts';
import type { System } from './system.ts';
import type { Windows } from './windows.ts';

/**
 * All that the host asks of the desktop. Reads are synchronous and commands return at once: the runtime answers
 * from a copy that events keep fresh. A facility that the system lacks is a missing member, and the caller then
 * leaves the feature out.
 */
export interface DesktopRuntime {
  facts: Facts;
  life: Life;
  windows: Windows;
  channels: Channels;
  ports: Ports;
  schemes: Schemes;
  gate: Gate;
  secrets: Secrets;
  partitions: Partitions;
  guests: GuestHost;
  siteWindows?: SiteWindows;
  hiddenPages: HiddenPages;
  system: System;
  pictures: Pictures;
}
