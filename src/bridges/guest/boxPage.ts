import type { GuestChannels } from '../../desktop-runtime/contract/guests.ts';
import { installVncPageBridge } from './vncPage.ts';

/** Runs in each page of the box, in a world of its own, before the page's first script. */
declare const bridge: GuestChannels;

installVncPageBridge({ getChannel: () => bridge, getMainWorld: () => bridge });
