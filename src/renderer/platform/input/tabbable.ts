const candidates = [
  'a[href]',
  'area[href]',
  'button',
  'input',
  'select',
  'textarea',
  'iframe',
  'summary',
  'audio[controls]',
  'video[controls]',
  '[contenteditable]',
  '[tabindex]',
].join();

type Focusable = HTMLElement | SVGElement;

/** The elements that Tab stops at, in document order. */
export const tabbableElements = (root: ParentNode): Focusable[] =>
  [...root.querySelectorAll<Focusable>('*')].filter(isTabbable);

function isTabbable(element: Focusable): boolean {
  if (!element.matches(candidates)) return isLoneScroller(element);
  if (tabIndexOf(element) < 0 || element.matches(':disabled') || !isReachable(element)) return false;
  return !isRadio(element) || element === tabStopOf(element);
}

const isReachable = (element: Element) =>
  element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]');

/** A scrolling element that holds no Tab stop is one itself, so that keys can scroll it. */
function isLoneScroller(element: Element): boolean {
  const overflows = element.scrollHeight > element.clientHeight || element.scrollWidth > element.clientWidth;
  if (!overflows || element.querySelector(candidates)) return false;
  const { overflowX, overflowY } = getComputedStyle(element);
  return /auto|scroll/.test(overflowX + overflowY) && isReachable(element);
}

/** Browsers report editable and media elements as unreachable, although Tab stops there. */
function tabIndexOf(element: Focusable): number {
  if (element.tabIndex >= 0 || element.hasAttribute('tabindex')) return element.tabIndex;
  const isEditable = element.matches('[contenteditable]:not([contenteditable="false"])');
  return isEditable || element.matches('audio, video') ? 0 : -1;
}

const isRadio = (element: Element): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type === 'radio' && element.name !== '';

/** Tab stops at one radio button of a group: the chosen one. */
function tabStopOf(radio: HTMLInputElement): HTMLInputElement {
  const scope = radio.form ?? radio.ownerDocument;
  const group = scope.querySelectorAll<HTMLInputElement>(`input[type=radio][name=${CSS.escape(radio.name)}]`);
  return [...group].find((other) => other.form === radio.form && other.checked) ?? radio;
}
