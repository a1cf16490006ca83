import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from './Button.tsx';
import type { ButtonSize, ButtonVariant } from './buttonAppearance.ts';
import { ControlDefaults } from '../state/controlDefaults.tsx';
import { IconButton } from './IconButton.tsx';
import { Switch } from '../choices/Switch.tsx';
import { ToggleIconButton } from './ToggleIconButton.tsx';
import type { ToneName } from '../styling/tone.ts';

const variants: ButtonVariant[] = ['primary', 'secondary', 'outline', 'ghost', 'elevated', 'media'];
const tones: ToneName[] = ['neutral', 'accent', 'monochrome', 'red', 'yellow', 'green', 'purple'];
const sizes: ButtonSize[] = ['xs', 'sm', 'md', 'lg'];

const section: GallerySection = {
  group: 'Controls',
  title: 'Text button',
  Content: () => (
    <Rows>
      {variants.map((variant) => (
        <Row key={variant} label={variant}>
          {tones.map((tone) => (
            <Button key={tone} variant={variant} tone={tone}>
              {tone}
            </Button>
          ))}
          <Button variant={variant} disabled>
            disabled
          </Button>
        </Row>
      ))}
      <Row label="sizes">
        {sizes.map((size) => (
          <Button key={size} size={size} leadingIcon="plus">
            Add Bot
          </Button>
        ))}
      </Row>
      <Row label="rounded, content frame">
        <ControlDefaults buttonRounded>
          {sizes.map((size) => (
            <Button key={size} size={size} trailingIcon="chevron-down">
              Ask
            </Button>
          ))}
        </ControlDefaults>
        <Button frame="content" variant="ghost">
          Resend
        </Button>
      </Row>
      <Row label="pending">
        <Button variant="primary" isPending pendingLabel="Allowing">
          Allow once
        </Button>
        <Button isPending>Always allow</Button>
        <Button variant="ghost" isPending leadingIcon="trash">
          Delete
        </Button>
      </Row>
      <Row label="held">
        <Button heldReason="Your team's admin has turned this off">Share</Button>
        <IconButton icon="share" aria-label="Share" heldReason="Your team's admin has turned this off" />
        <ToggleIconButton icon="pin" aria-label="Pin" heldReason="Nine Bots are pinned already" />
        <Switch aria-label="Contacts" defaultChecked heldReason="Turn this off in the system's settings" />
      </Row>
      <Row label="full width">
        <div style={{ width: 280 }}>
          <Button fullWidth variant="primary" trailingIcon="arrow-right">
            Sign in
          </Button>
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
