/** Scrolls a kit scroll area just enough to show an element in it. */
export function revealInScrollArea(element: Element): void {
  const viewport = element.closest<HTMLElement>('[data-native-scrollbar="none"]');
  if (!viewport) return;
  const style = getComputedStyle(viewport);
  const box = viewport.getBoundingClientRect();
  const { top, bottom } = element.getBoundingClientRect();
  const highest = box.top + lengthOf(style.scrollPaddingTop);
  const lowest = box.bottom - lengthOf(style.scrollPaddingBottom);
  if (top < highest) viewport.scrollTop -= highest - top;
  else if (bottom > lowest) viewport.scrollTop += bottom - lowest;
}

const lengthOf = (text: string): number => Number.parseFloat(text) || 0;
