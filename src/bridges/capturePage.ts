import type { CaptureBridge } from '../contracts/bridges/smallWindows.ts';
import type { BridgeChannels } from '../desktop-runtime/contract/channels.ts';
import { edgeOnly } from './edgeOnly.ts';

/** Runs in the page that covers what can be captured, before the page's first script. */
declare const bridge: BridgeChannels;

const exposed: CaptureBridge = { edge: edgeOnly(bridge, 'desktop-capture') };
bridge.expose('desktopMountCaptureOverlay', { ...exposed });
