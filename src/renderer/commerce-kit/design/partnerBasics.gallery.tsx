import { Row, Rows } from '../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../platform/gallery/gallerySection.ts';
import { Button } from './Button.tsx';
import { KitStage } from './galleryStage.tsx';
import * as icons from './icons/icons.ts';
import { useFade } from './maskFade.ts';
import { Spinner } from './Spinner.tsx';
import { Text, type TextVariants } from './Text.tsx';

const sizes: TextVariants['size'][] = [
  'title3',
  'title4',
  'headline1',
  'headline2',
  'body',
  'subtext1',
  'subtext2',
];
const colors: TextVariants['color'][] = [
  'primary',
  'secondary',
  'tertiary',
  'brand',
  'destructive',
  'success',
  'warning',
];
const variants = ['primary', 'secondary', 'ghost', 'destructive'] as const;

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Text, icons and buttons',
  Content: () => (
    <KitStage>
      <Rows>
        {sizes.map((size) => (
          <Row key={size} label={size ?? ''}>
            <Text size={size}>
              Add{' '}
              <Text size="inherit" weight="bold">
                $25
              </Text>{' '}
              to your balance
            </Text>
          </Row>
        ))}
        <Row label="colours">
          {colors.map((color) => (
            <Text key={color} color={color}>
              {color}
            </Text>
          ))}
        </Row>
        <Row label="icons">
          {Object.entries(icons).map(([name, Icon]) => (
            <Icon key={name} aria-label={name} style={{ fontSize: 24 }} />
          ))}
          <Spinner size="md" />
        </Row>
        <Row label="faded edges">
          <Receipts />
        </Row>
        {variants.map((variant) => (
          <Row key={variant} label={variant}>
            <Button variant={variant} size="sm">
              Set up
              <icons.ChevronRightSmIcon aria-hidden className="zellds-mirrored" />
            </Button>
            <Button variant={variant}>Checkout</Button>
            <Button variant={variant} size="lg">
              Checkout
            </Button>
            <Button variant={variant} loading>
              Checkout
            </Button>
            <Button variant={variant} disabled>
              Checkout
            </Button>
            <Button variant={variant} iconOnly aria-label="Close">
              <icons.CloseMdIcon aria-hidden />
            </Button>
          </Row>
        ))}
      </Rows>
    </KitStage>
  ),
};
export default section;

const Receipts = () => (
  <div
    ref={useFade()}
    role="region"
    aria-label="Receipts"
    tabIndex={0}
    style={{ width: 320, height: 88, overflow: 'auto' }}
  >
    {Array.from({ length: 12 }, (_, index) => (
      <Text key={index}>Receipt {index + 1}</Text>
    ))}
  </div>
);
