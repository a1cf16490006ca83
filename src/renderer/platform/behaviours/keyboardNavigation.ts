import './keyboardNavigation.css';

const navigationAttribute = 'data-tamb-keyboard-nav';

const modifierKeys = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'Fn', 'NumLock']);
const navigationKeys = new Set([
  'Tab',
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Home',
  'End',
  'PageUp',
  'PageDown',
  'F6',
  // With Shift, it opens the menu of what has the focus.
  'F10',
  'ContextMenu',
]);
/** Keys that open or close something, and so move the focus. In a text field they are typed. */
const actingKeys = new Set(['Enter', ' ', 'Escape']);

type KeyClass = 'modifier' | 'navigation' | 'other';

function classify({ key, target }: KeyboardEvent): KeyClass {
  if (modifierKeys.has(key)) return 'modifier';
  if (navigationKeys.has(key) || (actingKeys.has(key) && !isField(target))) return 'navigation';
  return 'other';
}

const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));

export const isKeyboardNavigation = (document: Document): boolean =>
  document.documentElement.hasAttribute(navigationAttribute);

/** Marks the document while its user moves about by keyboard: only then do focus rings show. */
export function trackKeyboardNavigation(document: Document): () => void {
  const root = document.documentElement;
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let isTabDown = false;

  const setMode = (isOn: boolean) => {
    if (root.hasAttribute(navigationAttribute) !== isOn) root.toggleAttribute(navigationAttribute, isOn);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Tab') isTabDown = true;
    const keyClass = classify(event);
    if (keyClass !== 'modifier') setMode(keyClass === 'navigation');
  };
  const onKeyUp = (event: KeyboardEvent) => {
    if (event.key !== 'Tab') return;
    // The focus came in from outside the window: only the release is heard here.
    if (!isTabDown) setMode(true);
    isTabDown = false;
  };

  document.addEventListener('keydown', onKeyDown, options);
  document.addEventListener('keyup', onKeyUp, options);
  document.defaultView?.addEventListener('blur', () => (isTabDown = false), { signal: listening.signal });
  document.addEventListener('pointerdown', () => setMode(false), options);
  document.addEventListener('mousedown', () => setMode(false), options);
  document.addEventListener('touchstart', () => setMode(false), { ...options, passive: true });
  return () => listening.abort();
}
