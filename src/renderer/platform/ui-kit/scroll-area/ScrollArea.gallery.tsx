import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { fadeStyle } from './fadeMask.ts';
import { ScrollArea, type ScrollAreaProps } from './ScrollArea.tsx';

const lines = Array.from(
  { length: 24 },
  (_, index) => `${index + 1}. Two trains fit the walk along the coast`,
);
const frame = { width: 240, borderRadius: 12, background: 'var(--mivren-bg-elevated)' };

const Sample = ({ dir, rootStyle, ...props }: Omit<ScrollAreaProps, 'children'> & { dir?: 'rtl' }) => (
  <div dir={dir}>
    <ScrollArea {...props} rootStyle={[frame, rootStyle]} scrollbarVisibility="always">
      <div style={{ padding: 12, whiteSpace: props.direction === 'vertical' ? 'normal' : 'nowrap' }}>
        {(props.direction === 'horizontal' ? [lines.slice(0, 3).join(' ')] : lines).map((line) => (
          <p key={line}>{line}</p>
        ))}
      </div>
    </ScrollArea>
  </div>
);

const section: GallerySection = {
  group: 'Controls',
  title: 'Scroll area',
  Content: () => (
    <Rows>
      <Row label="vertical, both">
        <Sample direction="vertical" maxHeight={160} role="region" aria-label="Lines" />
        <Sample direction="both" maxHeight={160} role="region" aria-label="Lines" />
        <Sample direction="vertical" maxHeight={160} dir="rtl" role="region" aria-label="Lines" />
      </Row>
      <Row label="horizontal">
        <Sample direction="horizontal" role="region" aria-label="Line" />
        <Sample direction="horizontal" dir="rtl" role="region" aria-label="Line" />
      </Row>
      <Row label="fades of its own">
        <Sample
          direction="vertical"
          maxHeight={160}
          role="region"
          aria-label="Lines"
          rootStyle={fadeStyle({ block: { topPx: 8, bottomPx: 80, bottomStartOpacity: 0.3 } })}
        />
        <Sample
          direction="horizontal"
          role="region"
          aria-label="Line"
          rootStyle={fadeStyle({ inline: { endPx: 120 } })}
        />
      </Row>
    </Rows>
  ),
};
export default section;
