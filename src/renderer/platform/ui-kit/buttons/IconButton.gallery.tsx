import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import type { ButtonSize, ButtonVariant } from './buttonAppearance.ts';
import { IconButton } from './IconButton.tsx';

const variants: ButtonVariant[] = ['ghost', 'primary', 'secondary', 'outline', 'elevated', 'media'];
const sizes: ButtonSize[] = ['xs', 'sm', 'md', 'lg'];

const section: GallerySection = {
  group: 'Controls',
  title: 'Icon button',
  Content: () => (
    <Rows>
      {variants.map((variant) => (
        <Row key={variant} label={variant}>
          {sizes.map((size) => (
            <IconButton key={size} variant={variant} size={size} icon="ellipsis" aria-label="More" />
          ))}
          <IconButton variant={variant} icon="trash" tone="danger" aria-label="Delete" />
          <IconButton variant={variant} icon="arrow-up" size="lg" disabled aria-label="Send" />
          <IconButton variant={variant} icon="phone" isPending aria-label="Call" />
          <IconButton variant={variant} icon="layout-sidebar-right" isSelected aria-label="Details" />
        </Row>
      ))}
      <Row label="square, content frame">
        {sizes.map((size) => (
          <IconButton
            key={size}
            variant="secondary"
            rounded={false}
            size={size}
            icon="copy"
            aria-label="Copy"
          />
        ))}
        {sizes.map((size) => (
          <IconButton
            key={size}
            variant="secondary"
            frame="content"
            size={size}
            icon="copy"
            aria-label="Copy"
          />
        ))}
      </Row>
      <Row label="badge and dot">
        <IconButton icon="list-todo" size="lg" badge={0} aria-label="Tasks, 0 running" />
        <IconButton icon="list-todo" size="lg" badge={3} aria-label="Tasks, 3 running" />
        <IconButton
          icon="list-todo"
          size="lg"
          badge="12"
          badgeColor="yellow"
          aria-label="Tasks, 12 waiting"
        />
        <IconButton icon="list-todo" size="lg" badge="99+" badgeColor="red" aria-label="Tasks, 99 failed" />
        <IconButton icon="bell" size="lg" indicatorDot aria-label="News" />
        <IconButton icon="bell" indicatorDot indicatorDotColor="yellow" aria-label="News" />
      </Row>
    </Rows>
  ),
};
export default section;
