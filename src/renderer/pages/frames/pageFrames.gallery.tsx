import { useState } from 'react';
import { ScrollFade } from '../../platform/app-kit/surface/ScrollFade.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { PageDeletedNotice } from './PageDeletedNotice.tsx';
import { PageRunShield, type PageRunShieldProps } from './PageRunShield.tsx';
import { PageSkeleton } from './PageSkeleton.tsx';

const FOOTPRINT = { widthPx: 280, heightPx: 96 };
const place = { position: 'relative', width: FOOTPRINT.widthPx, overflow: 'hidden' } as const;

function ShieldedPage({ layout }: Pick<PageRunShieldProps, 'layout'>) {
  const [isShielded, setShielded] = useState(true);
  return (
    <div {...(layout === 'card' && { 'data-page-automation-run-card': '' })}>
      <div style={{ ...place, height: FOOTPRINT.heightPx }}>
        <Button onClick={() => setShielded(true)}>{isShielded ? 'Out of reach' : 'Shield again'}</Button>
        {isShielded && (
          <PageRunShield footprint={FOOTPRINT} layout={layout} onRelease={() => setShielded(false)} />
        )}
      </div>
    </div>
  );
}

const Content = () => (
  <Rows>
    <Row label="being built">
      <div style={{ ...place, height: 240 }}>
        <PageSkeleton layout="inline" isLoaded={false} title="Garden plan" />
      </div>
    </Row>
    <Row label="deleted">
      <PageDeletedNotice layout="inline" />
      <PageDeletedNotice layout="stage" />
    </Row>
    <Row label="shielded, in a card">
      <ShieldedPage layout="card" />
    </Row>
    <Row label="shielded, by itself">
      <ShieldedPage layout="stage" />
    </Row>
    <Row label="fade over an edge">
      <div style={{ ...place, height: 72 }}>
        Peas, beans, kale, onions, carrots, leeks, chard, beets, dill, chives, mint, sage, thyme and basil
        <ScrollFade />
        <ScrollFade edge="bottom" />
      </div>
    </Row>
  </Rows>
);

const section: GallerySection = { group: 'App kit', title: 'Frames of pages', Content };

export default section;
