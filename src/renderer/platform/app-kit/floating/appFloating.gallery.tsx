import type { GallerySection } from '../../gallery/gallerySection.ts';
import { isAlone, Spot, Stage } from '../../ui-kit/floating/galleryStage.tsx';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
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
            <Button trailingIcon="chevron-down">Sort</Button>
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
          <KitPopover.Trigger render={<Button>Share</Button>} />
          <KitPopover.Popup placement="bottom-start" aria-label="Share">
            {(close) => (
              <div style={{ display: 'grid', gap: 12 }}>
                <KitText color="secondary">Anyone with the link can read this page.</KitText>
                <Button variant="primary" onClick={close}>
                  Copy link
                </Button>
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
          <Button variant="ghost">Fernhill Tea Rooms</Button>
        </KitHoverCard>
      </Spot>
    </Stage>
  ),
};
export default section;
