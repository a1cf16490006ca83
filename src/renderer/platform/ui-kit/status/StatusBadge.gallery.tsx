import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { ProgressPie } from './ProgressPie.tsx';
import { ProgressRing, ProgressRingGlyph } from './ProgressRing.tsx';
import { StatusBadge } from './StatusBadge.tsx';

const badges = [
  ['Stopped', 'neutral'],
  ['Done', 'success'],
  ['Running', 'warning'],
  ['Failed', 'danger'],
  ['New', 'accent'],
  ['Draft', 'purple'],
] as const;
const values = [0, 0.2, 0.5, 0.75, 1];

const section: GallerySection = {
  group: 'Controls',
  title: 'Status and progress',
  Content: () => (
    <Rows>
      {(['secondary', 'primary', 'outline'] as const).map((variant) => (
        <Row key={variant} label={variant}>
          {badges.map(([label, tone]) => (
            <StatusBadge key={label} variant={variant} tone={tone}>
              {label}
            </StatusBadge>
          ))}
          <StatusBadge variant={variant} size="sm">
            Small
          </StatusBadge>
          <StatusBadge variant={variant} rounded tone="accent" leadingIcon="check">
            Rounded
          </StatusBadge>
        </Row>
      ))}
      <Row label="pie">
        {values.map((value) => (
          <ProgressPie key={value} value={value} aria-label="Upload" />
        ))}
        <ProgressPie value={0.6} radius={12} color="var(--mivren-accent)" aria-label="Upload" />
      </Row>
      <Row label="ring">
        {values.map((value) => (
          <ProgressRing key={value} value={value} aria-label="Upload" />
        ))}
        <ProgressRing value={0.6} size={28} aria-label="Upload" />
        <ProgressRing indeterminate aria-label="Busy" />
        <ProgressRingGlyph indeterminate size="lg" fillStyle={{ color: 'var(--mivren-accent)' }} />
      </Row>
    </Rows>
  ),
};
export default section;
