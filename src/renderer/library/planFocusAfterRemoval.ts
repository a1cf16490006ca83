import { shellCovers } from '../platform/overlays/shellCovers.ts';

/**
 * Call it before a row's menu removes the row. What it returns moves the focus to the menu of the row next to it, unless
 * the user has gone elsewhere meanwhile.
 */
export function planFocusAfterRemoval(itemKey: string): () => void {
  const menus = [...document.querySelectorAll<HTMLElement>('[data-library-menu]')];
  const at = menus.findIndex(({ dataset }) => dataset.libraryMenu === itemKey);
  const [own, next] = [menus[at], menus[at + 1] ?? menus[at - 1]];
  const goOn = () => {
    const { activeElement } = document;
    // The confirmation dialog may still be closing.
    const isHere = [document.body, own].includes(activeElement as HTMLElement);
    if (isHere || activeElement?.closest('[role="alertdialog"]')) next?.focus();
  };
  return () => void shellCovers.whenInteractive('info-pane').then(() => requestAnimationFrame(goOn));
}
