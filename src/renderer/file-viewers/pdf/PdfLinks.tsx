import { type MouseEvent, useEffect, useState } from 'react';
import { LinkAnchor } from '../../chat/links/LinkAnchor.tsx';
import { isMenuPress } from '../../platform/input/menuPress.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { PdfDocument } from './documentStore.ts';
import { text } from './messages.ts';
import { linksOfPage, type PdfLink, type PdfPlace } from './pdfLinks.ts';
import { nearestWords } from './selectNearestWords.ts';

const percent = (share: number) => `${share * 100}%`;

/** A page's links lie over its words, and lead elsewhere in the document or out of it. */
export function PdfLinks({ doc, pageNumber }: { doc: PdfDocument; pageNumber: number }) {
  const say = useTranslate();
  const [links, setLinks] = useState<readonly PdfLink[]>([]);
  useEffect(() => {
    let isGone = false;
    linksOfPage(doc, pageNumber).then(
      (found) => isGone || setLinks(found),
      () => {
        // Without its links, the page can still be read.
      },
    );
    return () => {
      isGone = true;
    };
  }, [doc, pageNumber]);
  return links.map(({ box, label, target }, index) => (
    <div
      key={index}
      className="tamb-pdf-page__link"
      onMouseDown={reachWords}
      style={{
        left: percent(box.left),
        top: percent(box.top),
        width: percent(box.width),
        height: percent(box.height),
      }}
    >
      {'url' in target ? (
        <LinkAnchor href={target.url} aria-label={label || target.url} draggable={false} />
      ) : (
        <button
          type="button"
          role="link"
          aria-label={label || say(text.page, { page: target.pageNumber })}
          onClick={(event) => leadTo(event.currentTarget, target)}
        />
      )}
    </div>
  ));
}

/** A hand isn't still while it presses. */
const DRAG_PX = 4;

/** A drag or a right click on a link is meant for the words below it, such as an address to copy. */
function reachWords(press: MouseEvent<HTMLElement>): void {
  const scroller = press.currentTarget.closest('.tamb-pdf');
  if (press.button === 1 || !scroller) return;
  // The browser would drag the selected words away.
  press.preventDefault();
  const held = new AbortController();
  const options = { capture: true, signal: held.signal };
  // Links then let the pointer through, so none is clicked when the button is released.
  const passLinks = () => scroller.setAttribute('data-reaches-words', '');
  const select = (move: globalThis.MouseEvent) => {
    if (Math.hypot(move.clientX - press.clientX, move.clientY - press.clientY) < DRAG_PX) return;
    passLinks();
    const [start, end] = [nearestWords(scroller, press), nearestWords(scroller, move)];
    if (start && end) getSelection()?.setBaseAndExtent(...start, ...end);
  };
  const stop = () => {
    held.abort();
    scroller.removeAttribute('data-reaches-words');
  };
  if (isMenuPress(press)) passLinks();
  else addEventListener('mousemove', select, options);
  addEventListener('mouseup', stop, options);
}

function leadTo(from: Element, { pageNumber, down }: PdfPlace): void {
  const scroller = from.closest<HTMLElement>('.tamb-pdf');
  const page = scroller?.querySelector(`[data-page="${pageNumber}"]`);
  if (!scroller || !page) return;
  const box = page.getBoundingClientRect();
  const top = box.top + down * box.height - scroller.getBoundingClientRect().top;
  scroller.scrollBy({ top, behavior: 'instant' });
  // The link is removed with its page once that is out of sight.
  scroller.focus({ preventScroll: true });
}
