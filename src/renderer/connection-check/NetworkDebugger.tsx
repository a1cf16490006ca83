import { lazyModule } from '../platform/lazyModule.tsx';

/** Feature gate of every way to the network debugger. */
export const NETWORK_DEBUGGER_GATE = 'orvo_bot_network_debugger';

/** A dialog that checks the way to the user's Bots. It is open for as long as it is drawn. */
export const NetworkDebugger = lazyModule(() => import('./NetworkDebuggerDialog.tsx')).component(
  (module) => module.NetworkDebuggerDialog,
);
