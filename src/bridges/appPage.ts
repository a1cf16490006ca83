import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { createDesktopBridge } from './desktopBridge.ts';

/** Runs in each page of the app, in a world of its own, before the page's first script. */
declare const bridge: BridgeChannels;

bridge.expose('tamb', { ...createDesktopBridge(bridge) });
