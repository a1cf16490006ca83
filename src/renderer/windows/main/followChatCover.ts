import type { Client } from '../../client/client.ts';
import type { NavigationStore } from '../../platform/navigation/state/navigationStore.ts';

/** Nobody reads a chat beneath the settings, the marketplace or an opened file, so its answers have to be announced. */
export function followChatCover(
  { isChatCovered, openedFile, pageOverlay }: Pick<Client, 'isChatCovered' | 'openedFile' | 'pageOverlay'>,
  navigation: NavigationStore,
): void {
  const note = () =>
    isChatCovered.set(
      (navigation.getCanonicalSnapshot().surfaces.overlay?.committed.length ?? 0) > 0 ||
        openedFile.snapshots.get() !== null ||
        pageOverlay.snapshots.get() !== null,
    );
  navigation.subscribe(note);
  openedFile.snapshots.subscribe(note);
  pageOverlay.snapshots.subscribe(note);
}
