import { tabbableElements } from '../../platform/input/tabbable.ts';
import { stageMarkers } from './markers.ts';

const isGuard = (element: Element) => element.hasAttribute(stageMarkers.focusGuard);

/** These have tab stops of their own inside. A guard catches the focus when it leaves the last one. */
const keepsTab = (element: Element) => element.matches('iframe, audio, video');

/** Keeps the Tab key inside the container while `isActive` says so. Returns a function that ends that. */
export function trapFocus(container: HTMLElement, isActive: () => boolean): () => void {
  const page = container.ownerDocument;
  let known: ReturnType<typeof tabbableElements> | null = null;
  const changes = new MutationObserver(() => {
    known = null;
  });
  changes.observe(container, { attributes: true, childList: true, subtree: true });
  const stops = () => {
    if (changes.takeRecords().length > 0) known = null;
    known ??= tabbableElements(container).filter((element) => !isGuard(element));
    return known;
  };

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Tab' || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.defaultPrevented || !isActive()) return;
    const active = page.activeElement ?? page.body;
    if (keepsTab(active)) return;
    const [edge, next] = event.shiftKey ? [stops()[0], stops().at(-1)] : [stops().at(-1), stops()[0]];
    if (!edge || !next) return;
    // The container itself has the focus at first, and isn't one of its stops.
    const isWithin = active !== container && container.contains(active) && !isGuard(active);
    // The focused element needn't be a stop itself: it may be a button beside selected text.
    const ahead = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
    const isAhead = (stop: Element) => (active.compareDocumentPosition(stop) & ahead) !== 0;
    // From behind them all, the browser would come to a guard first.
    if (isWithin && isAhead(edge) && !isAhead(next)) return;
    event.preventDefault();
    next.focus();
  };
  const onFocusIn = ({ target }: FocusEvent) => {
    if (!(target instanceof Element && isGuard(target) && container.contains(target) && isActive())) return;
    const last = stops().at(-1);
    if (!last) return;
    const isTrailing = last.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_FOLLOWING;
    (isTrailing ? stops()[0] : last)?.focus();
  };

  page.addEventListener('keydown', onKeyDown);
  page.addEventListener('focusin', onFocusIn);
  return () => {
    page.removeEventListener('keydown', onKeyDown);
    page.removeEventListener('focusin', onFocusIn);
    changes.disconnect();
  };
}
