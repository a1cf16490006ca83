import type { CSSProperties, ReactNode } from 'react';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { useHorizontalScroller } from '../../../platform/behaviours/horizontalScroll.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './cardCarousel.css';
import { text } from './messages.ts';

export interface CardCarouselProps {
  label: string;
  tileWidthPx?: number;
  /** List items, each around a `CardFrame`. */
  children: ReactNode;
}

/** Tiles side by side, as high as the highest of them. It stands in no frame. */
export function CardCarousel({ label, tileWidthPx = 200, children }: CardCarouselProps) {
  const say = useTranslate();
  const { attach, edges, scroll } = useHorizontalScroller((strip) => strip.clientWidth * 0.8);
  return (
    <div className="tamb-card-carousel" style={{ '--tile-width': `${tileWidthPx}px` } as CSSProperties}>
      <ul ref={attach} aria-label={label}>
        {children}
      </ul>
      {edges.back && (
        <KitRoundIconButton
          data-step
          data-edge="back"
          icon="chevron-left"
          size="compact"
          aria-label={say(text.back)}
          onClick={() => scroll(-1)}
        />
      )}
      {edges.forward && (
        <KitRoundIconButton
          data-step
          data-edge="forward"
          icon="chevron-right"
          size="compact"
          aria-label={say(text.seeMore)}
          onClick={() => scroll(1)}
        />
      )}
    </div>
  );
}
