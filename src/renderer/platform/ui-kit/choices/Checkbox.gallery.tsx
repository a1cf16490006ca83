import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Checkbox, CheckboxVisual } from './Checkbox.tsx';
import { Radio, RadioGroup, RadioVisual } from './Radio.tsx';
import { Switch, SwitchVisual } from './Switch.tsx';

const sizes = ['sm', 'md', 'lg'] as const;
const variants = ['primary', 'monochrome', 'green'] as const;

const section: GallerySection = {
  group: 'Controls',
  title: 'Checkbox, radio and switch',
  Content: () => (
    <Rows>
      <Row label="checkbox">
        {sizes.map((size) => (
          <Checkbox key={size} size={size} aria-label={size} />
        ))}
        {sizes.map((size) => (
          <Checkbox key={size} size={size} defaultChecked aria-label={size} />
        ))}
        <Checkbox indeterminate checked aria-label="Some" />
        <Checkbox defaultChecked readOnly aria-label="Read-only" />
        <Checkbox disabled aria-label="Off" />
        <Checkbox disabled defaultChecked aria-label="Off" />
        {variants.map((variant) => (
          <CheckboxVisual key={variant} variant={variant} checked />
        ))}
      </Row>
      <Row label="radio">
        <RadioGroup defaultValue="md" aria-label="Size" style={{ display: 'flex', gap: 12 }}>
          {sizes.map((size) => (
            <Radio key={size} value={size} size={size} aria-label={size} />
          ))}
          <Radio value="off" disabled aria-label="Off" />
        </RadioGroup>
        {variants.map((variant) => (
          <RadioVisual key={variant} variant={variant} checked />
        ))}
        <RadioVisual checked disabled />
      </Row>
      <Row label="switch">
        {sizes.map((size) => (
          <Switch key={size} size={size} aria-label={size} />
        ))}
        {sizes.map((size) => (
          <Switch key={size} size={size} defaultChecked aria-label={size} />
        ))}
        <Switch disabled aria-label="Off" />
        <Switch disabled defaultChecked aria-label="Off" />
        {(['accent', 'primary', 'secondary'] as const).map((variant) => (
          <SwitchVisual key={variant} variant={variant} checked />
        ))}
        <span dir="rtl">
          <Switch defaultChecked aria-label="Right to left" />
        </span>
      </Row>
    </Rows>
  ),
};
export default section;
