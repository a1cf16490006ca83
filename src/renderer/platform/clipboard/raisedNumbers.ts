const SIGNS = '0123456789+-−';
const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻';

/**
 * Raised characters, for places that can't raise text. Otherwise the number of a note would become part of the price
 * before it, and 10³ would become 103.
 */
export const superscriptText = (text: string): string =>
  /^[\d+−-]+$/.test(text) ? text.replace(/./g, (sign) => RAISED[SIGNS.indexOf(sign)] ?? sign) : text;

/** For editors that would put raised numbers on the line. */
export function keepSuperscripts(html: string): string {
  if (!/<sup[\s>]/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const element of body.querySelectorAll('sup, sup *')) {
    // The number may be a link to its source.
    if (element.childElementCount > 0) continue;
    const text = element.textContent.trim();
    if (superscriptText(text) !== text) element.textContent = superscriptText(text);
  }
  return body.innerHTML;
}
