/** Fields and editors copy their own way, and code brings its colours, as in other programs. */
const COPIED_AS_IT_IS = 'input, textarea, [contenteditable]:not([contenteditable="false"]), pre, code';

/**
 * For text that no view copies in its own way. The browser would copy the window's look too, so words would be pasted
 * white on black from the dark theme, and invisibly from a PDF.
 */
export function copyWordsAlone(document: Document): void {
  document.addEventListener('copy', (event) => {
    const { target, clipboardData } = event;
    const element = target instanceof Element ? target : target instanceof Node ? target.parentElement : null;
    const words = document.getSelection()?.toString();
    if (event.defaultPrevented || !words || element?.closest(COPIED_AS_IT_IS)) return;
    event.preventDefault();
    clipboardData?.setData('text/plain', words);
  });
}
