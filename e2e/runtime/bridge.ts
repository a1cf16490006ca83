import type { BridgeChannels } from '../../src/desktop-runtime/contract/channels.ts';
import { exposeDesktop } from './exposeDesktop.ts';

declare const bridge: BridgeChannels;

exposeDesktop(bridge);
