/**
 * For the `ref` of a row. A press often removes the pressed control, such as when a sign-in is cancelled or a run is
 * stopped. The row then takes the focus, so that the keyboard goes on from there.
 *
 * Controls that come and go with the pointer lie in a `data-focus-passing`, and mustn't come back for the focus.
 */
export function holdFocus(row: HTMLElement | null): (() => void) | undefined {
  if (!row) return undefined;
  let held: Element | null = null;
  const release = () => {
    held = null;
    removals.disconnect();
  };
  const removals = new MutationObserver(() => {
    if (held?.isConnected || document.activeElement !== document.body) return;
    release();
    row.focus({ preventScroll: true });
  });
  const hold = ({ target }: FocusEvent) => {
    if (target === row || !(target instanceof Element) || target.closest('[data-focus-passing]')) return;
    if (!held) removals.observe(row, { childList: true, subtree: true });
    held = target;
  };
  // When an element is removed, no other one gets its focus.
  const leave = ({ relatedTarget }: FocusEvent) => relatedTarget && release();
  row.addEventListener('focusin', hold);
  row.addEventListener('focusout', leave);
  return () => {
    release();
    row.removeEventListener('focusin', hold);
    row.removeEventListener('focusout', leave);
  };
}
