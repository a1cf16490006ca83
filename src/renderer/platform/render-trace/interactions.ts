import {
  INTERACTION_EVENTS,
  TARGET_ROLES,
  type TraceMeasure,
  type TraceRoot,
} from '../../../contracts/host/renderTrace.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';

type Role = (typeof TARGET_ROLES)[number];

/** The role that elements have without saying so. */
const ROLES: Readonly<Record<string, Role>> = {
  A: 'link',
  BUTTON: 'button',
  TEXTAREA: 'textbox',
  SELECT: 'combobox',
  INPUT: 'textbox',
  DIALOG: 'dialog',
};
const INPUT_ROLES: Readonly<Record<string, Role>> = {
  checkbox: 'checkbox',
  radio: 'radio',
  range: 'slider',
  search: 'searchbox',
  button: 'button',
  submit: 'button',
};

/** The role of what the user has used, and nothing of the text on it. */
function roleOf(target: EventTarget | null): Role | null {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const role = element.getAttribute('role');
    if (isOneOf(TARGET_ROLES, role)) return role;
    const own = element instanceof HTMLInputElement ? INPUT_ROLES[element.type] : undefined;
    const implied = own ?? ROLES[element.tagName];
    if (implied) return implied;
    if (element instanceof HTMLElement && element.isContentEditable) return 'textbox';
  }
  return null;
}

/** Hears what the user does, as the beginning of a trace. */
export function followInteractions(
  page: Document,
  { readRoute, take }: { readRoute(): string; take(root: TraceRoot): void },
): () => void {
  const hear = (event: Event) => {
    if (!event.isTrusted || !isOneOf(INTERACTION_EVENTS, event.type)) return;
    take({
      kind: 'interaction',
      event: event.type,
      route: readRoute(),
      target: roleOf(event.target),
      startMs: event.timeStamp,
    });
  };
  for (const name of INTERACTION_EVENTS) page.addEventListener(name, hear, { capture: true, passive: true });
  return () => {
    for (const name of INTERACTION_EVENTS) page.removeEventListener(name, hear, { capture: true });
  };
}

interface LongFrame extends PerformanceEntry {
  blockingDuration: number;
  renderStart: number;
  styleAndLayoutStart: number;
  scripts: readonly unknown[];
}

const isLongFrame = (entry: PerformanceEntry): entry is LongFrame =>
  ['blockingDuration', 'renderStart', 'styleAndLayoutStart'].every((name) =>
    Number.isFinite((entry as unknown as Record<string, unknown>)[name]),
  ) && Array.isArray((entry as LongFrame).scripts);

function measureOfEntry(entry: PerformanceEntry): TraceMeasure | null {
  const { entryType, name, startTime: startMs, duration: durationMs } = entry;
  const endMs = startMs + durationMs;
  if (entryType === 'event' && isOneOf(INTERACTION_EVENTS, name)) {
    const { processingStart, processingEnd } = entry as PerformanceEventTiming;
    return {
      startMs,
      durationMs,
      detail: {
        kind: 'event',
        event: name,
        inputDelayMs: Math.max(0, processingStart - startMs),
        processingMs: Math.max(0, processingEnd - processingStart),
      },
    };
  }
  if (entryType !== 'long-animation-frame' || !isLongFrame(entry)) return null;
  const sinceStart = (atMs: number) => (atMs === 0 ? 0 : Math.max(0, endMs - atMs));
  return {
    startMs,
    durationMs,
    detail: {
      kind: 'long-animation-frame',
      blockingMs: entry.blockingDuration,
      renderMs: sinceStart(entry.renderStart),
      styleAndLayoutMs: sinceStart(entry.styleAndLayoutStart),
      scripts: entry.scripts.length,
    },
  };
}

/** What the browser itself measures: slow answers to input, and frames that took too long. */
export function followPerformance(take: (measure: TraceMeasure) => void): () => void {
  const observer = new PerformanceObserver((list) => {
    for (const entry of list.getEntries()) {
      const measure = measureOfEntry(entry);
      if (measure) take(measure);
    }
  });
  for (const type of ['event', 'long-animation-frame']) observer.observe({ type });
  return () => observer.disconnect();
}
