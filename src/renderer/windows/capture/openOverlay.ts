import { captureEdge, type PickResult } from '../../../contracts/bridges/captureOverlay.ts';
import type { CaptureBridge } from '../../../contracts/bridges/smallWindows.ts';
import { createEdgeBridge } from '../../../foundation/edge/edgeBridge.ts';
import { rectBetween } from '../../../foundation/rectBetween.ts';
import { captureError } from '../../platform/errorReports.ts';
import { showLanguage, translate } from '../../platform/messages/activeCatalog.ts';
import { reportFailures } from '../reportFailures.ts';
import { text } from './messages.ts';
import { type Area, holds, isSelection, type Point, seenFrom, tintOf } from './selection.ts';

const part = (id: string) => document.getElementById(id)!;

function place(box: HTMLElement, area: Area | null): void {
  box.hidden = area === null;
  if (!area) return;
  const { x, y, width, height } = area;
  Object.assign(box.style, { left: `${x}px`, top: `${y}px`, width: `${width}px`, height: `${height}px` });
}

/** Lives for one pick: a click takes the window under the pointer, a drag the part that it spans, Escape nothing. */
export function openOverlay({ edge }: CaptureBridge): void {
  const host = createEdgeBridge(captureEdge, edge);
  reportFailures(host, 'capture');
  const report = (error: unknown) => captureError(error, { area: 'capture-overlay' });

  const begin = async () => {
    const { targets, tint, origin, pictureUrl, isDark, language } = await host.readOffer();
    document.documentElement.dataset.theme = isDark ? 'dark' : 'light';
    document.documentElement.style.setProperty('--tint', tintOf(tint));
    await showLanguage(language);
    if (pictureUrl !== null) {
      const picture = part('picture') as HTMLImageElement;
      picture.src = pictureUrl;
      await picture.decode();
      picture.hidden = false;
    }
    const [highlight, selection] = [part('highlight'), part('selection')];
    const onScreen = { x: -origin.x, y: -origin.y };
    const boxes = targets.map(({ id, bounds }) => ({ id, area: seenFrom(origin, bounds) }));
    let from: Point | null = null;

    const pick = (result: PickResult) => void host.pick({ result }).catch(report);
    const targetAt = (point: Point) => boxes.find(({ area }) => holds(area, point));
    const pointOf = ({ clientX: x, clientY: y }: PointerEvent): Point => ({ x, y });

    addEventListener('pointermove', (event) => {
      const at = pointOf(event);
      const spanned = from && rectBetween(from, at);
      const isSpanning = spanned !== null && isSelection(spanned);
      place(selection, isSpanning ? spanned : null);
      place(highlight, isSpanning ? null : (targetAt(at)?.area ?? null));
    });
    addEventListener('pointerdown', (event) => {
      if (event.button !== 0) return;
      from = pointOf(event);
      (event.target as Element).setPointerCapture(event.pointerId);
    });
    addEventListener('pointerup', (event) => {
      if (!from) return;
      const at = pointOf(event);
      const spanned = rectBetween(from, at);
      from = null;
      if (isSelection(spanned)) return pick({ kind: 'rect', rect: seenFrom(onScreen, spanned) });
      const target = targetAt(at);
      pick(target ? { kind: 'window', id: target.id } : { kind: 'cancelled' });
    });
    addEventListener('keydown', ({ key }) => {
      if (key === 'Escape') pick({ kind: 'cancelled' });
      // By keyboard there is the whole window.
      const [only] = targets;
      if (key === 'Enter' && only) pick({ kind: 'window', id: only.id });
    });
    part('hint').querySelector('span')!.textContent = translate(text.hint);
    await host.noteDrawn();
  };
  begin().catch((error: unknown) => {
    report(error);
    host.pick({ result: { kind: 'cancelled' } }).catch(report);
  });
}
