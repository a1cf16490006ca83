import { use, useMemo } from 'react';
import { flushSync } from 'react-dom';
import { focusComposer } from '../../chat/composer/intake/fillComposer.ts';
import { createLinkOpener } from '../../client/links/linkOpener.ts';
import { slotKeyOf } from '../../client/send/drafts/slotKeys.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { useNavigationRuntime } from '../../platform/navigation/views/NavigationProvider.tsx';
import type { PaletteActions } from './CommandPalette.tsx';

export function usePaletteActions(): PaletteActions {
  const client = useClient();
  const { actions: navigation, store } = useNavigationRuntime();
  const shell = use(ShellActionsContext);
  return useMemo(
    () => ({
      selectAgent(id) {
        client.desktopWindow.ingestFocusAgent({ id });
        requestAnimationFrame(() => focusComposer(client, id));
      },
      openThread(thread) {
        client.agentTasks.openThread(thread);
        requestAnimationFrame(() => focusComposer(client, slotKeyOf(thread)));
      },
      openRoutine: (routine) => shell?.openPane?.(routine),
      openEntry: ({ agentId: id, entryId, fileName }) =>
        client.desktopWindow.ingestFocusAgent({ id, entryId, fileName }),
      openLink: createLinkOpener(client.desktop),
      openPlugin: (id, returnQuery) => shell?.openCustomize?.({ kind: 'plugin', id, returnQuery }),
      openPage(page) {
        // An open page may lie below the settings, and the next one would open in its place there.
        flushSync(client.pageOverlay.close);
        const above = store.getCanonicalSnapshot().surfaces.overlay?.committed.at(-1);
        client.pageOverlay.show({ owner: 'palette', page, returnFocusTo: null, above });
      },
      dismissStage() {
        client.pageOverlay.close();
        navigation.close('overlay');
      },
    }),
    [client, navigation, shell, store],
  );
}
