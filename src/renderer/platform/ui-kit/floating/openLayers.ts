const closings = new Set<() => void>();

/** Knows how to close each popup that is open. */
export const openLayers = {
  register(close: () => void): () => void {
    const closing = () => close();
    closings.add(closing);
    return () => closings.delete(closing);
  },
  /** For something that takes over the window, such as another view. */
  closeAll(): void {
    for (const close of [...closings]) close();
  },
};
