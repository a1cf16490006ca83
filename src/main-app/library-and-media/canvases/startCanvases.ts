import { join } from 'node:path';
import type { Page } from '../../../desktop-runtime/contract/pages.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { canvasHandlers } from './canvasHandlers.ts';
import { createCanvasPayloadReader } from './canvasPayloads.ts';
import { registerCanvasProtocol } from './canvasScheme.ts';
import { createTypefaceReader } from './document/canvasTypeface.ts';
import { createOwnStore, type OwnStore } from './ownStore.ts';

export interface Canvases {
  handlers: Partial<MainEdgeHandlers>;
  ownStore: Pick<OwnStore, 'readId'>;
  /** Nothing of the account or team that was left is shown to the next one. */
  forget(): void;
}

/** Small web apps that Bots build. Each runs in a frame of its own, which the host answers. */
export function startCanvases(core: HostCore, { access, experiments }: Accounts): Canvases {
  const { clock, runtime, folders } = core;
  const ownStore = createOwnStore({ access });
  const fonts = join(folders.pages, 'assets');
  const readOwnTypeface = createTypefaceReader(fonts, 'Tamb');
  const readXvfTypeface = createTypefaceReader(fonts, 'xvf');
  const scheme = registerCanvasProtocol({
    schemes: runtime.schemes,
    clock,
    fetch: core.fetch,
    allowInsecureUrls: access.backend.backendUrl.startsWith('http:'),
    readPayload: createCanvasPayloadReader({ access, clock, readStoreId: ownStore.readId }),
    isEnabled: () => experiments.checkFeatureGate('orvo_bot_library_pages'),
    hasRuntimes: () => experiments.checkFeatureGate('tamb_visualizations'),
    mayRunRoutines: () => experiments.checkFeatureGate('tamb_canvas_routine_buttons'),
    mayRunConnectorTools: () => experiments.checkFeatureGate('tamb_canvas_connector_buttons'),
    readTypeface: () =>
      experiments.checkFeatureGate('tamb_xvf_typeface') ? readXvfTypeface() : readOwnTypeface(),
  });
  /** They watch for the user's gestures, and so have to be there before the first link. */
  const openers = new WeakMap<Page, (url: string) => void>();
  const follow = (window: AppWindow) => void openers.set(window.page, core.linksOf(window));
  runtime.windows.all().forEach(follow);
  runtime.windows.onOpened(follow);

  return {
    handlers: canvasHandlers({
      openLink: (page, url) => openers.get(page)?.(url),
      access,
      core,
      scheme,
      clock,
      readStoreId: ownStore.readId,
    }),
    ownStore,
    forget() {
      ownStore.forget();
      scheme.clear();
    },
  };
}
