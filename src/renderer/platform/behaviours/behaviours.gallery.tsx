import '../theme/reset.css';
import { useCallback, useState } from 'react';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { mirrorForDirection } from '../input/readingDirection.ts';
import { AnimatedBox } from '../motion/AnimatedBox.tsx';
import { Button } from '../ui-kit/buttons/Button.tsx';
import { IconButton } from '../ui-kit/buttons/IconButton.tsx';
import './behaviours.gallery.css';
import { useDraggablePanel } from './draggablePanel.ts';
import { useHorizontalScroller } from './horizontalScroll.ts';
import { useOverflowToggle } from './overflowToggle.ts';
import { usePointerResize } from './pointerResize.ts';
import { attachScrollRegion } from './scrollRegion.ts';

const section: GallerySection = {
  group: 'Controls',
  title: 'Strips, handles, a movable panel and shortened text',
  Content: () => (
    <div className="tamb-behaviours-gallery">
      <Strip dir="ltr" />
      <Strip dir="rtl" />
      <ResizablePane />
      <ShortenedText />
      <GlidingButton />
      <MovablePanel />
    </div>
  ),
};
export default section;

const islands = ['Ærø', 'Fanø', 'Föhr', 'Hiddensee', 'Juist', 'Læsø', 'Samsø', 'Sylt', 'Texel', 'Vlieland'];

function Strip({ dir }: { dir: 'ltr' | 'rtl' }) {
  const { attach, edges, scroll } = useHorizontalScroller((element) => element.clientWidth * 0.8);
  const [chosen, choose] = useState('');
  const ref = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const releases = [attach(element), attachScrollRegion(element, `Islands ${dir}`)];
      return () => {
        for (const release of releases) release?.();
      };
    },
    [attach, dir],
  );
  return (
    <div dir={dir} className="tamb-behaviours-gallery__strip">
      <IconButton icon="chevron-left" aria-label="Back" disabled={!edges.back} onClick={() => scroll(-1)} />
      <div ref={ref}>
        {islands.map((island) => (
          <Button
            key={island}
            variant={island === chosen ? 'primary' : 'secondary'}
            onClick={() => choose(island)}
          >
            {`Ferry to ${island}`}
          </Button>
        ))}
      </div>
      <IconButton
        icon="chevron-right"
        aria-label="Forward"
        disabled={!edges.forward}
        onClick={() => scroll(1)}
      />
    </div>
  );
}

function ResizablePane() {
  const [widthPx, setWidthPx] = useState(240);
  const [start, setStart] = useState({ clientX: 0, widthPx });
  const { attachGuard, onPointerDown } = usePointerResize({
    cursor: 'col-resize',
    onResizeStart({ clientX }) {
      setStart({ clientX, widthPx });
      return true;
    },
    onResizeMove: ({ clientX }) => setWidthPx(start.widthPx + mirrorForDirection(clientX - start.clientX)),
    onResizeEnd() {},
  });
  return (
    <div className="tamb-behaviours-gallery__pane" style={{ width: widthPx }}>
      Drag the edge
      <div ref={attachGuard} onPointerDown={onPointerDown} />
    </div>
  );
}

function ShortenedText() {
  const { attach, canExpand, isExpanded, toggle } = useOverflowToggle();
  return (
    <div className="tamb-behaviours-gallery__text">
      <p ref={attach} data-expanded={isExpanded}>
        The ferry leaves at nine, at noon and at four. In summer a fifth one goes in the evening, and on
        Sundays the first is an hour later. Bicycles travel free of charge outside of July.
      </p>
      {canExpand && <Button onClick={toggle}>{isExpanded ? 'Show less' : 'Show more'}</Button>}
    </div>
  );
}

function MovablePanel() {
  const { attachPanel, onHeaderPointerDown } = useDraggablePanel();
  return (
    <aside ref={attachPanel} className="tamb-behaviours-gallery__panel">
      <header onPointerDown={onHeaderPointerDown}>Move me</header>
      Call with Nora
    </aside>
  );
}

function GlidingButton() {
  const [plays, setPlays] = useState(0);
  const [arrivals, setArrivals] = useState(0);
  return (
    <AnimatedBox
      key={plays}
      initial={{ transform: 'translateX(320px)' }}
      target={{ transform: 'none' }}
      transition={{ durationMs: 300, easing: 'ease-out' }}
      onComplete={() => setArrivals(arrivals + 1)}
    >
      <Button onClick={() => setPlays(plays + 1)}>{`Glide again (${arrivals})`}</Button>
    </AnimatedBox>
  );
}
