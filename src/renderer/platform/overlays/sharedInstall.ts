/** Installs something page-wide once, however many ask for it, and removes it when the last one has gone. */
export function shareInstall(install: () => () => void): () => () => void {
  let users = 0;
  let remove: (() => void) | null = null;
  return () => {
    if (users++ === 0) remove = install();
    let isUsing = true;
    return () => {
      if (!isUsing) return;
      isUsing = false;
      if (--users === 0) remove?.();
    };
  };
}
