import { announce } from '../../../platform/overlays/announcements.ts';

export interface MenuListbox {
  id: string;
  activeOptionId: string;
  label: string;
}

export interface MenuReports {
  /** `emptyTitle` says that the menu is closed because it found nothing. */
  onOpenChange(isOpen: boolean, emptyTitle?: string | null): void;
  onVisibleChange(isVisible: boolean): void;
  onListboxChange(listbox: MenuListbox | null): void;
}

export type MenuName = 'mention' | 'emoji' | 'skill';

export interface PromptMenuCoordinator extends Record<MenuName, MenuReports> {
  onReportExpected(): void;
  onReportSettled(): void;
  isAnyMenuOpen(): boolean;
  isAnyMenuVisible(): boolean;
}

interface MenuState {
  isOpen: boolean;
  isVisible: boolean;
  listbox: MenuListbox | null;
  emptyTitle: string | null;
  /** Set once the empty title has been announced. */
  withdrawEmpty: (() => void) | null;
}

/** The three menus share the editor's one set of ARIA attributes, and one voice to the screen reader. */
export function createPromptMenuCoordinator(getElement: () => Element | null): PromptMenuCoordinator {
  const menus: MenuState[] = [];
  let exposed: MenuListbox | null = null;
  let withdrawLabel: (() => void) | null = null;
  let pendingReports = 0;

  const isAnyMenuOpen = () => menus.some(({ isOpen }) => isOpen);

  const exposeListbox = ({ isClosing }: { isClosing: boolean }) => {
    const next = menus.find(({ isOpen, listbox }) => isOpen && listbox)?.listbox ?? null;
    if (next?.id === exposed?.id && next?.activeOptionId === exposed?.activeOptionId) return;
    const attributes = { 'aria-controls': next?.id, 'aria-activedescendant': next?.activeOptionId };
    for (const [name, value] of Object.entries(attributes))
      if (value) getElement()?.setAttribute(name, value);
      else getElement()?.removeAttribute(name);
    if (next?.id !== exposed?.id) {
      withdrawLabel?.();
      withdrawLabel = next && !isClosing ? announce(next.label) : null;
    }
    exposed = next;
  };

  // Later, since the same key may be about to open another menu.
  const announceEmptyMenus = () =>
    queueMicrotask(() => {
      if (isAnyMenuOpen() || pendingReports > 0) return;
      for (const menu of menus) if (menu.emptyTitle) menu.withdrawEmpty ??= announce(menu.emptyTitle);
    });

  const withdrawEmpty = (menu: MenuState) => {
    menu.withdrawEmpty?.();
    menu.withdrawEmpty = null;
  };

  const addMenu = (): MenuReports => {
    const menu: MenuState = {
      isOpen: false,
      isVisible: false,
      listbox: null,
      emptyTitle: null,
      withdrawEmpty: null,
    };
    menus.push(menu);
    return {
      onOpenChange(isOpen, emptyTitle = null) {
        menu.isOpen = isOpen;
        menu.emptyTitle = isOpen ? null : emptyTitle;
        if (isOpen) menus.forEach(withdrawEmpty);
        else if (emptyTitle) announceEmptyMenus();
        else withdrawEmpty(menu);
        exposeListbox({ isClosing: !isOpen });
      },
      onVisibleChange(isVisible) {
        menu.isVisible = isVisible;
      },
      onListboxChange(listbox) {
        menu.listbox = listbox;
        exposeListbox({ isClosing: false });
      },
    };
  };

  return {
    mention: addMenu(),
    emoji: addMenu(),
    skill: addMenu(),
    onReportExpected() {
      pendingReports++;
    },
    onReportSettled() {
      pendingReports--;
      announceEmptyMenus();
    },
    isAnyMenuOpen,
    isAnyMenuVisible: () => menus.some(({ isVisible }) => isVisible),
  };
}
