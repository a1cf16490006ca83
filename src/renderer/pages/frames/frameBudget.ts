import type { Stop } from '../../../foundation/ports/listeners.ts';
import { decideFrameAdmission, type FrameBudgetEntry } from './decideFrameAdmission.ts';

export interface FrameTerms {
  contexts: number;
  pinned: boolean;
  /** Tells whether the frame's document may be there from now on, or has to go. */
  onPhase(phase: FrameBudgetEntry['phase']): void;
}

/** Lets frames of a window live while they are looked at, and parks others when there are too many. */
export interface FrameBudget {
  setTerms(id: string, terms: FrameTerms): Stop;
  /** `viewport` is what the element scrolls in; null for the window. */
  enroll(id: string, element: Element, viewport: Element | null): Stop;
  /** The frame's document, which holds its contexts until it is gone. */
  attachDocument(id: string, frame: Element | null): void;
  admit(id: string): void;
}

interface Enrolled {
  visible: boolean;
  hasDocument: boolean;
  isAdmitted: boolean;
}

/** Loads begin before the frame is seen. */
const NEARBY = '50% 0px';

export function createFrameBudget(budget: number): FrameBudget {
  const termsById = new Map<string, FrameTerms>();
  /** The frames that were seen last come last. */
  const enrolled = new Map<string, Enrolled>();

  const entryOf = (id: string, { visible, hasDocument, isAdmitted }: Enrolled): FrameBudgetEntry => {
    const { contexts = 0, pinned = false } = termsById.get(id) ?? {};
    return { id, phase: isAdmitted || hasDocument ? 'live' : 'parked', contexts, visible, pinned };
  };
  const move = (id: string, isAdmitted: boolean) => {
    const frame = enrolled.get(id);
    if (!frame || frame.isAdmitted === isAdmitted) return;
    frame.isAdmitted = isAdmitted;
    termsById.get(id)?.onPhase(isAdmitted ? 'live' : 'parked');
  };
  const admit = (id: string) => {
    const frame = enrolled.get(id);
    if (!frame || frame.isAdmitted) return;
    const others = [...enrolled].filter(([other]) => other !== id).map(([other, one]) => entryOf(other, one));
    const decision = decideFrameAdmission(others, entryOf(id, frame), budget);
    if (decision.kind === 'park') return;
    for (const evicted of decision.evict) move(evicted, false);
    move(id, true);
  };
  /** Some room may have become free. */
  const admitVisible = () => {
    for (const [id, { visible }] of enrolled) if (visible) admit(id);
  };

  return {
    setTerms(id, terms) {
      termsById.set(id, terms);
      if (terms.pinned) admit(id);
      return () => void termsById.delete(id);
    },
    enroll(id, element, viewport) {
      const frame = { visible: false, hasDocument: false, isAdmitted: false };
      enrolled.set(id, frame);
      const observer = new IntersectionObserver(
        (changes) => {
          frame.visible = changes.at(-1)!.isIntersecting;
          if (!frame.visible) return;
          enrolled.delete(id);
          enrolled.set(id, frame);
          admit(id);
        },
        { root: viewport, rootMargin: NEARBY },
      );
      observer.observe(element);
      if (termsById.get(id)?.pinned) admit(id);
      return () => {
        observer.disconnect();
        if (enrolled.get(id) !== frame) return;
        enrolled.delete(id);
        admitVisible();
      };
    },
    attachDocument(id, element) {
      const frame = enrolled.get(id);
      if (!frame) return;
      frame.hasDocument = element !== null;
      if (!element) admitVisible();
    },
    admit,
  };
}
