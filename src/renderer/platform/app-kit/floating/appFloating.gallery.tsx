import type { GallerySection } from '../../gallery/gallerySection.ts';
import { isAlone, Spot, Stage } from '../../ui-kit/floating/galleryStage.tsx';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { KitButton } from '../buttons/buttons.tsx';
import { KitText } from '../text/KitText.tsx';
import { KitHoverCard } from './KitHoverCard.tsx';
import { KitMenu } from './KitMenu.tsx';
import { KitPopover } from './KitPopover.tsx';

const section: GallerySection = {
  group: 'App kit',
  title: 'Menus, popovers and hover cards',
  Content: () => (
    <Stage height={260}>
      <Spot x={0} y={0}>
        <KitMenu.Root defaultOpen={isAlone}>
          <KitMenu.Trigger>
            <KitButton trailingIcon="chevron-down">Sort</KitButton>
          </KitMenu.Trigger>
          <KitMenu.Content aria-label="Sort">
            <KitMenu.Item leading={<Icon name="clock" />}>Newest first</KitMenu.Item>
            <KitMenu.Section title="Saved">
              <KitMenu.LoadingState />
            </KitMenu.Section>
          </KitMenu.Content>
        </KitMenu.Root>
      </Spot>
      <Spot x={300} y={0}>
        <KitPopover.Root defaultOpen={isAlone}>
          <KitPopover.Trigger render={<KitButton>Share</KitButton>} />
          <KitPopover.Popup placement="bottom-start" aria-label="Share">
            {(close) => (
              <div style={{ display: 'grid', gap: 12 }}>
                <KitText color="secondary">Anyone with the link can read this page.</KitText>
                <KitButton variant="primary" onClick={close}>
                  Copy link
                </KitButton>
              </div>
            )}
          </KitPopover.Popup>
        </KitPopover.Root>
      </Spot>
      <Spot x={680} y={0}>
        <KitHoverCard
          aria-label="Fernhill Tea Rooms"
          placement="bottom-start"
          defaultOpen={isAlone}
          width={260}
          content={() => <KitText color="secondary">Café · 4.8 · 11 min walk</KitText>}
        >
          <KitButton variant="tertiary">Fernhill Tea Rooms</KitButton>
        </KitHoverCard>
      </Spot>
    </Stage>
  ),
};
export default section;
