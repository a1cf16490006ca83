import type { VirtualElement } from '@floating-ui/dom';
import { type ReactNode, useCallback, useState } from 'react';
import type { LibraryItem } from '../items.ts';
import { LibraryPageShareDialog } from './LibraryPageShareDialog.tsx';

/** The dialog doesn't follow its row: a press on one person would hit another. */
function placeOf(element: Element): VirtualElement {
  const place = element.getBoundingClientRect();
  return { getBoundingClientRect: () => place };
}

/**
 * The page whose share is open. Its row may go out of sight meanwhile, when the Bot brings more than the list shows, and
 * mustn't take the dialog along.
 */
export function useSharedPage(items: readonly LibraryItem[]): {
  share(item: LibraryItem): void;
  dialog: ReactNode;
} {
  const [shared, setShared] = useState<{ key: string; place: VirtualElement } | null>(null);
  const share = useCallback(({ key }: LibraryItem) => {
    const menu = document.querySelector(`[data-library-menu="${CSS.escape(key)}"]`);
    if (menu) setShared({ key, place: placeOf(menu) });
  }, []);
  const item = items.find(({ key }) => key === shared?.key);
  return {
    share,
    dialog: shared && item?.kind === 'page' && (
      <LibraryPageShareDialog
        page={item.page}
        element={shared.place}
        isOpen
        onOpenChange={(isOpen) => !isOpen && setShared(null)}
      />
    ),
  };
}
