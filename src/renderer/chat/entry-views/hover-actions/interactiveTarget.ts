const INTERACTIVE = [
  'a[href]',
  'img',
  'video',
  'input',
  'textarea',
  '[contenteditable]:not([contenteditable="false"])',
  '[role="textbox"]',
  '.tamb-attachment__image-button',
].join();

/** Whether a press in a message was meant for something in it, or for its selected text, and not for the message. */
export function isInteractiveMessageTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false;
  const interactive = target.closest(INTERACTIVE);
  if (interactive) return !interactive.closest('.tamb-attachment__image-button[data-stand-in]');
  const selection = target.ownerDocument.getSelection();
  if (!selection || selection.isCollapsed || selection.toString() === '') return false;
  const ranges = Array.from({ length: selection.rangeCount }, (_, index) => selection.getRangeAt(index));
  return ranges.some((range) => range.intersectsNode(target));
}
