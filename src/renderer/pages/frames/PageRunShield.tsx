import { useEffect, useEffectEvent, useRef } from 'react';
import './pageSkeleton.css';

export interface PageRunShieldProps {
  footprint: { widthPx: number; heightPx: number };
  layout: 'card' | 'stage' | 'document';
  onRelease(): void;
}

/**
 * Keeps a press on the card of a run from ending up in the page below it, until the pointer has left or is pressed
 * again.
 */
export function PageRunShield({ footprint, layout, onRelease }: PageRunShieldProps) {
  const shield = useRef<HTMLDivElement>(null);
  const release = useEffectEvent(onRelease);

  useEffect(() => {
    const element = shield.current!;
    const card = layout === 'card' ? element.closest('[data-page-automation-run-card]') : null;
    const releasing = new AbortController();
    const { signal } = releasing;
    // Keeps the press from moving the focus, or from selecting what lies around.
    element.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    (card ?? element).addEventListener('pointerleave', () => release(), { signal });
    if (!card) element.addEventListener('click', () => release(), { signal });
    return () => releasing.abort();
  }, [layout]);

  return (
    <div className="tamb-page-run-shield" data-layout={layout}>
      <div
        ref={shield}
        aria-hidden
        data-page-automation-run-shield=""
        style={{ width: footprint.widthPx, height: footprint.heightPx }}
      />
    </div>
  );
}
