interface KeyboardFocusRecord {
  elements: WeakSet<EventTarget>;
  watchers: number;
  stop(): void;
}

const records = new WeakMap<Document, KeyboardFocusRecord>();

/** Remembers which elements of a document got the focus by the Tab key, as long as anyone watches. */
export function watchKeyboardFocus(document: Document): () => void {
  const record = records.get(document) ?? startRecord(document);
  record.watchers++;
  let isWatching = true;
  return () => {
    if (!isWatching) return;
    isWatching = false;
    if (--record.watchers === 0) record.stop();
  };
}

export const hasKeyboardFocus = (element: Element): boolean =>
  records.get(element.ownerDocument)?.elements.has(element) ?? false;

function startRecord(document: Document): KeyboardFocusRecord {
  const elements = new WeakSet<EventTarget>();
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let isTabDown = false;
  const clear = () => {
    isTabDown = false;
  };

  document.addEventListener('keydown', ({ key }) => (isTabDown = key === 'Tab'), options);
  document.addEventListener('keyup', clear, options);
  document.addEventListener('pointerdown', clear, options);
  document.defaultView?.addEventListener('blur', clear, { signal: listening.signal });
  document.addEventListener(
    'focusin',
    ({ target }) => {
      if (!target) return;
      if (isTabDown) elements.add(target);
      else elements.delete(target);
    },
    options,
  );

  const record: KeyboardFocusRecord = {
    elements,
    watchers: 0,
    stop() {
      listening.abort();
      records.delete(document);
    },
  };
  records.set(document, record);
  return record;
}
