interface FocusRecord {
  /** The elements that got their focus by Tab. */
  elements: WeakSet<EventTarget>;
  watchers: number;
  stop: () => void;
}

const records = new WeakMap<Document, FocusRecord>();

/** Whether the element has got the focus by Tab. Known only while somebody follows the document's focus. */
export const hasHadKeyboardFocus = (element: Element): boolean =>
  records.get(element.ownerDocument)?.elements.has(element) ?? false;

/** Remembers which elements get their focus by Tab, until every caller has called the returned function. */
export function followKeyboardFocus(document: Document): () => void {
  const record = records.get(document) ?? startRecord(document);
  record.watchers++;
  let isFollowing = true;
  return () => {
    if (!isFollowing) return;
    isFollowing = false;
    if (--record.watchers > 0) return;
    record.stop();
    records.delete(document);
  };
}

function startRecord(document: Document): FocusRecord {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const elements = new WeakSet<EventTarget>();
  let isTabDown = false;
  const forgetTab = () => {
    isTabDown = false;
  };
  document.addEventListener('keydown', ({ key }) => (isTabDown = key === 'Tab'), options);
  document.addEventListener('keyup', forgetTab, options);
  document.addEventListener('pointerdown', forgetTab, options);
  document.defaultView?.addEventListener('blur', forgetTab, { signal: listening.signal });
  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (isTabDown && target) elements.add(target);
    },
    options,
  );
  const record = { elements, watchers: 0, stop: () => listening.abort() };
  records.set(document, record);
  return record;
}
