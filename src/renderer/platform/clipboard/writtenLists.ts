const MARK_BETWEEN_COMMENTS = /<!(?:--)?\[if !supportLists\](?:--)?>([^]*?)<!(?:--)?\[endif\](?:--)?>/gi;

/** The bullet may be a letter that a symbol font draws as one. */
const BULLET = /^(?:\p{Script=Latin}|[^\p{L}\p{N}]*)$/u;
const NUMBER = /^\(?(?:(\d+)[.)]*|[a-z]{1,5}[.)]+)$/i;
const FIRST_LETTER = /^\(?[ai][.)]+$/i;

/**
 * Some word processors write each item of a list as a paragraph with a mark of its own, and tell its level in a style.
 * This turns them into real lists. A mark that no list gives, as in “2.3” or “Article 4”, stays in the text.
 */
export function readWrittenLists(html: string): string {
  if (!/mso-list:[^;"']*level/i.test(html)) return html;
  const marked = html.replace(MARK_BETWEEN_COMMENTS, '<span style="mso-list:Ignore">$1</span>');
  const { body } = new DOMParser().parseFromString(marked, 'text/html');
  let open: { level: number; list: HTMLElement }[] = [];
  for (const item of body.querySelectorAll('p[style*="mso-list" i]')) {
    const mark = item.querySelector('[style*="mso-list" i]');
    const level = Number(/mso-list:[^;]*level(\d+)/i.exec(item.getAttribute('style')!)?.[1]);
    if (!mark || !level) continue;
    const text = mark.textContent.trim();
    // The mark is padded with blanks up to the text.
    mark.textContent = `${text} `;
    const kind = BULLET.test(text) ? 'ul' : 'ol';
    const number = NUMBER.exec(text);
    if (kind === 'ol' && !number) continue;

    // Another text may stand between two lists.
    if (item.previousElementSibling !== open[0]?.list) open = [];
    open = open.filter(
      ({ level: other, list }) => other < level || (other === level && list.localName === kind),
    );
    if (open.at(-1)?.level !== level) {
      const start = number?.[1];
      if (kind === 'ol' && !start && !FIRST_LETTER.test(text)) continue;
      const list = body.ownerDocument.createElement(kind);
      if (start) list.setAttribute('start', start);
      const above = open.at(-1)?.list.lastElementChild;
      if (above) above.append(list);
      else item.before(list);
      open.push({ level, list });
    }
    mark.remove();
    const entry = body.ownerDocument.createElement('li');
    entry.append(...item.childNodes);
    open.at(-1)!.list.append(entry);
    item.remove();
  }
  return body.innerHTML;
}
