import type { PanelBridge } from '../contracts/bridges/smallWindows.ts';
import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { edgeOnly } from './edgeOnly.ts';

/** Runs in the floating panel's page, in a world of its own, before the page's first script. */
declare const bridge: BridgeChannels;

const exposed: PanelBridge = {
  edge: edgeOnly(bridge, 'desktop-panel'),
  pathOf: (file) => bridge.pathOf(file),
};
bridge.expose('desktopMountPanel', { ...exposed });
