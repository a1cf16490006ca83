import type { VirtualElement } from '@floating-ui/dom';
import { type ReactNode, useCallback, useState } from 'react';
import type { LibraryItem } from '../items.ts';
import { LibraryPageShareDialog } from './LibraryPageShareDialog.tsx';

/** The dialog stays in place when its row moves, or a press on one person would hit another. */
function placeOf(element: Element): VirtualElement {
  const place = element.getBoundingClientRect();
  return { getBoundingClientRect: () => place };
}

/**
 * The page whose share dialog is open. The dialog stays even when the Bot adds more than the list shows, and the page's
 * row disappears.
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
