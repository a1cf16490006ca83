import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { faultClassOf } from '../contracts/bridges/faultReport.ts';
import { FAULT_CHANNEL } from '../contracts/bridges/pageChannels.ts';
import { createDesktopBridge } from './desktopBridge.ts';

/** Runs in each page of the app, in a world of its own, before the page's first script. */
declare const bridge: BridgeChannels;

try {
  bridge.expose('tamb', { ...createDesktopBridge(bridge) });
} catch (error) {
  bridge.note(FAULT_CHANNEL, { kind: 'preload_failed', errorClass: faultClassOf(error) });
  throw error;
}
