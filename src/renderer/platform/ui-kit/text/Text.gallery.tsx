import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Divider } from '../lists/Divider.tsx';
import { Kbd } from './Kbd.tsx';
import { Text } from './Text.tsx';
import { TextShimmer } from './TextShimmer.tsx';

const shortcuts = ['Ctrl F', 'F2', 'Esc', '⇧⌘P', 'Ctrl+K Ctrl+S', 'g then i'];
const path = '/home/mira/Pictures/Coast weekend/Saturday/sort-by-day.mjs';

const section: GallerySection = {
  group: 'Controls',
  title: 'Text, shimmer, keys and dividers',
  Content: () => (
    <Rows>
      {(['display', 'xl', 'lg', 'md', 'sm', 'xs'] as const).map((size) => (
        <Row key={size} label={size}>
          <Text size={size}>Saturday is your day.</Text>
          <Text size={size} weight="medium">
            It stays dry
          </Text>
          <Text size={size} weight="semibold" color="secondary">
            until late
          </Text>
          <Text size={size} variant="mono" color="tertiary">
            9:14
          </Text>
        </Row>
      ))}
      <Row label="colours">
        {(['primary', 'secondary', 'tertiary', 'accent', 'red', 'yellow', 'green', 'purple'] as const).map(
          (color) => (
            <Text key={color} color={color}>
              {color}
            </Text>
          ),
        )}
      </Row>
      <Row label="truncated">
        <Text truncate style={{ width: 200 }}>
          {path}
        </Text>
        <Text truncate="start" style={{ width: 200 }}>
          {path}
        </Text>
      </Row>
      <Row label="shimmer">
        <TextShimmer>Comparing trains between Tenby and Bristol</TextShimmer>
        <span style={{ width: 100, display: 'inline-flex' }}>
          <TextShimmer truncation="ellipsis" color="accent">
            Reading your calendar
          </TextShimmer>
        </span>
      </Row>
      {(['default', 'bare', 'keys'] as const).map((variant) => (
        <Row key={variant} label={`keys, ${variant}`}>
          {shortcuts.map((shortcut) => (
            <Kbd key={shortcut} shortcut={shortcut} variant={variant} />
          ))}
          <Kbd shortcut="Ctrl K" variant={variant} size="sm" chipColor="tertiary" />
        </Row>
      ))}
      <Row label="dividers">
        {(['none', 'default', 'lg'] as const).map((spacing) => (
          <div key={spacing} style={{ width: 140 }}>
            Above
            <Divider spacing={spacing} />
            Below
          </div>
        ))}
        Before
        <Divider orientation="vertical" />
        After
      </Row>
    </Rows>
  ),
};
export default section;
