import type { PanelHistoryMessage } from '../../../contracts/host/desktopMount.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import { text } from './messages.ts';

/** Its words move in when the window shows it. */
function newBubble(): HTMLElement {
  const bubble = document.createElement('li');
  bubble.dataset.away = '';
  return bubble;
}

/** Shows what has been said, the latest last. */
export function drawTalk(list: HTMLOListElement, messages: readonly PanelHistoryMessage[]): void {
  const known = new Map(Array.from(list.children, (child) => [(child as HTMLElement).dataset.id, child]));
  const bubbles = messages.map(({ id, from, text: words, attachmentCount }) => {
    const bubble = (known.get(id) as HTMLElement | undefined) ?? newBubble();
    bubble.className = 'tamb-cut tamb-panel-bubble';
    Object.assign(bubble.dataset, { id, from });
    const body = document.createElement('div');
    // There is room for a few lines, and none of them should be empty.
    const textContent = words.replace(/\n\s*\n/g, '\n');
    if (words) body.append(Object.assign(document.createElement('p'), { textContent, dir: 'auto' }));
    if (attachmentCount > 0) {
      const note = translate(text.files, { count: attachmentCount });
      body.append(Object.assign(document.createElement('small'), { textContent: note }));
    }
    bubble.replaceChildren(body);
    return bubble;
  });
  list.replaceChildren(...bubbles);
}
