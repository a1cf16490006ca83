import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { KitAddButton } from '../buttons/KitAddButton.tsx';
import { KitRoundIconButton } from '../buttons/KitRoundIconButton.tsx';
import { KitChip } from './chips.tsx';
import { CopyLinkButton, CopyTextButton } from '../buttons/copyButtons.tsx';
import { ReferencePill } from './pills.tsx';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { CopyStateLabel } from '../text/CopyStateLabel.tsx';
import { KitSystemEvent, KitSystemEventChip, KitSystemEventLabel } from '../text/systemEvent.tsx';

const nothing = () => {};

const section: GallerySection = {
  group: 'App kit',
  title: 'Buttons and chips',
  Content: () => (
    <Rows>
      <Row label="buttons">
        <KitRoundIconButton icon="arrow-down" aria-label="To the end" />
        <KitRoundIconButton icon="x" aria-label="Close" size="compact" />
        <KitAddButton name="Mira" onAdd={nothing} />
        <CopyLinkButton url="https://example.com" label="Copy link" />
        <CopyTextButton text="Hello" label="Copy text" />
        <Button>
          <CopyStateLabel isCopied={false} />
        </Button>
        <Button>
          <CopyStateLabel isCopied />
        </Button>
      </Row>
      <Row label="in text">
        <span>
          Ask <KitChip label="@Marlow" tint="orange" /> and{' '}
          <KitChip label="@Juniper" tint="purple" isSelected /> about{' '}
          <KitChip icon="circle-dashed" label="Book the cabin" />, then read{' '}
          <ReferencePill iconName="cube" label="Trip planner" />.
        </span>
      </Row>
      <Row label="chips">
        <KitChip size="sm" icon="file" label="notes.md" onRemove={nothing} />
        <KitChip size="sm" icon="file" label="Shown on hover" onRemove={nothing} removeReveal="hover" />
        <KitChip size="sm" label="Off" onRemove={nothing} disabled />
        <KitChip size="md" icon="globe" label="Fernhill Tea Rooms" detail="Open until nine" isInteractive />
        <KitChip size="md" icon="globe" label="A very long name indeed" maxWidth={140} isLoading />
      </Row>
      <Row label="system events">
        <div>
          <KitSystemEvent>
            <KitSystemEventLabel>Created routine</KitSystemEventLabel>
            <KitSystemEventChip leading={<Icon name="clock" size="2xs" />} onClick={nothing}>
              Bin day
            </KitSystemEventChip>
          </KitSystemEvent>
          <KitSystemEvent>
            <KitSystemEventLabel tone="tertiary">Messaged</KitSystemEventLabel>
            <KitSystemEventChip>Marlow</KitSystemEventChip>
          </KitSystemEvent>
        </div>
      </Row>
    </Rows>
  ),
};
export default section;
