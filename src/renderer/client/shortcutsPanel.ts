import { type CellView, createCell } from '../../foundation/resources/cell.ts';

/** Whether the list of shortcuts is open. It can only be while something is there to show it. */
export interface ShortcutsPanelState {
  snapshots: CellView<boolean>;
  open(): void;
  close(): void;
  toggle(): void;
  /** Gives what detaches it again. */
  attachHost(): () => void;
  ingestOpenIntent(): void;
  reset(): void;
  dispose(): void;
}

export function createShortcutsPanelState(): ShortcutsPanelState {
  const isOpen = createCell(false, { name: 'keyboard-shortcuts' });
  const hosts = new Set<symbol>();
  let isDisposed = false;
  const open = () => isOpen.set(!isDisposed && hosts.size > 0);
  const close = () => isOpen.set(false);
  return {
    snapshots: isOpen,
    open,
    close,
    toggle: () => (isOpen.get() ? close() : open()),
    attachHost() {
      const host = Symbol();
      hosts.add(host);
      return () => {
        if (hosts.delete(host) && hosts.size === 0) close();
      };
    },
    ingestOpenIntent: open,
    reset: close,
    dispose() {
      isDisposed = true;
      close();
    },
  };
}
