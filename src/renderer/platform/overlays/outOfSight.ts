/** Whether a view lies over the element: one that hides what is below it, or a dialog as large as a window. */
export function isOutOfSight(element: Element): boolean {
  if (element.closest('[aria-hidden="true"], [inert]')) return true;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return [...document.querySelectorAll('[role="dialog"]')].some((dialog) => {
    const over = dialog.getBoundingClientRect();
    const isOver = over.left <= left && over.top <= top && over.right >= right && over.bottom >= bottom;
    return isOver && !dialog.contains(element);
  });
}
