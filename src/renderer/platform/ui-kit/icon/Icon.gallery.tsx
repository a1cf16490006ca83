import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { AzureDevOpsIcon, BitbucketIcon, GitHubIcon, GoogleIcon, LinearIcon, SlackIcon } from './brand.tsx';
import { fills } from './filledGlyphs.ts';
import { outlines } from './glyphs.ts';
import { Icon } from './Icon.tsx';
import { IconSourceView } from './IconSourceView.tsx';
import { type IconName, namedIcon } from './namedIcons.ts';

const names = Object.keys(outlines) as IconName[];
const solid = Object.keys(fills) as IconName[];
const brands = [AzureDevOpsIcon, BitbucketIcon, GitHubIcon, GoogleIcon, LinearIcon, SlackIcon];

const section: GallerySection = {
  group: 'Controls',
  title: 'Icons',
  Content: () => (
    <Rows>
      <Row label="outline">
        {names.map((name) => (
          <Icon key={name} name={name} title={name} />
        ))}
      </Row>
      <Row label="filled">
        {solid.map((name) => (
          <Icon key={name} name={name} variant="filled" title={name} />
        ))}
      </Row>
      <Row label="sizes">
        {(['2xs', 'xs', 'sm', 'md', 'lg', 'xl', 40] as const).map((size) => (
          <Icon key={size} name="bell" size={size} />
        ))}
        <span style={{ fontSize: 20 }}>
          in <Icon name="search" size="prose" /> prose
        </span>
      </Row>
      <Row label="colours">
        {(
          ['primary', 'tertiary', 'accent', 'brand', 'success', 'danger', 'yellow', 'git-added'] as const
        ).map((color) => (
          <Icon key={color} name="check-circle" variant="filled" color={color} />
        ))}
        <Icon name="loading" modifier="spin" />
      </Row>
      <Row label="from a source">
        {([16, 24] as const).map((grid) => (
          <span key={grid} style={{ width: 2 * grid, height: 2 * grid }}>
            <IconSourceView source={{ kind: 'drawing', drawing: namedIcon('bell').drawings[grid] }} />
          </span>
        ))}
        <svg width={0} height={0} aria-hidden>
          <symbol id="gallery-sprite" viewBox="0 0 16 16">
            <circle cx={8} cy={8} r={6} fill="currentColor" />
          </symbol>
        </svg>
        <span style={{ width: 32, height: 32 }}>
          <IconSourceView source={{ kind: 'sprite', href: '#gallery-sprite' }} />
        </span>
      </Row>
      <Row label="right to left">
        <span dir="rtl">
          <Icon name="arrow-left" />
        </span>
        <Icon name="arrow-left" />
      </Row>
      <Row label="brands">
        {brands.map((Brand, index) => (
          <Brand key={index} variant="brand" />
        ))}
        {brands.map((Brand, index) => (
          <Brand key={index} size={16} />
        ))}
      </Row>
    </Rows>
  ),
};
export default section;
