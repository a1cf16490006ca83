// As a type only: the declaration brings the checks, which the host alone runs.
import type { QuickChatEvents, quickChatEdge } from '../../../contracts/bridges/quickChat.ts';
import type { EdgeDeclaration, PageTransport } from '../../../foundation/edge/declaration.ts';
import { createEdgeBridge } from '../../../foundation/edge/edgeBridge.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { rpcUnknown } from '../../../foundation/validate/rpcValidator.ts';
import {
  createSpotlightSettings,
  type QuickChatSource,
  type SpotlightSettings,
} from '../preferences/quickChatSettings.ts';

type Methods = (typeof quickChatEdge)['methods'];

const edge: (typeof quickChatEdge)['edge'] = 'quick-chat';
const withArgs = { schema: rpcUnknown() };
const methods: Record<keyof Methods, typeof withArgs> = {
  readSettings: withArgs,
  setEnabled: withArgs,
  setShortcut: withArgs,
  setRecording: withArgs,
  setReady: withArgs,
  setHeight: withArgs,
  requestDismiss: withArgs,
  dismiss: withArgs,
  holdOpen: withArgs,
  takeFocusBack: withArgs,
  noteWritten: withArgs,
  openChat: withArgs,
};

function createQuickChatSource(transport: PageTransport): QuickChatSource {
  const declaration: EdgeDeclaration<typeof methods, QuickChatEvents> = { edge, methods, hasEvents: true };
  return createEdgeBridge(declaration, transport) as unknown as QuickChatSource;
}

/** The window's one store of Quick Chat, made when something first asks for it. */
export const quickChatStore: () => SpotlightSettings = lazy(() =>
  createSpotlightSettings(createQuickChatSource(globalThis.tamb.edge)),
);
