/** The box inside padding and border, in viewport coordinates, even while the element is scaled. */
export function contentBoxRect(element: Element): DOMRect {
  const rect = element.getBoundingClientRect();
  if (!(element instanceof HTMLElement) || element.offsetWidth === 0) return rect;
  const style = getComputedStyle(element);
  const px = (property: string) => Number.parseFloat(style.getPropertyValue(property)) || 0;
  const inset = (side: string) =>
    ((px(`padding-${side}`) + px(`border-${side}-width`)) * rect.width) / element.offsetWidth;
  return new DOMRect(
    rect.left + inset('left'),
    rect.top + inset('top'),
    rect.width - inset('left') - inset('right'),
    rect.height - inset('top') - inset('bottom'),
  );
}
