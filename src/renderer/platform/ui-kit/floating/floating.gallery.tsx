import { isAlone, Spot, Stage } from './galleryStage.tsx';
import { useState } from 'react';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { IconButton } from '../buttons/IconButton.tsx';
import { Kbd } from '../text/Kbd.tsx';
import { TextInput } from '../fields/TextInput.tsx';
import { InstantDismiss } from './instantDismiss.ts';
import { Popover } from './Popover.tsx';
import { PreviewCard } from './PreviewCard.tsx';
import { PreviewCardLayer } from './PreviewCardLayer.tsx';
import { Tooltip } from './Tooltip.tsx';
import { TooltipDelayGroup } from './TooltipDelayGroup.tsx';

const section: GallerySection = {
  group: 'Floating',
  title: 'Popovers, tooltips and preview cards',
  Content: () => (
    <Stage height={420}>
      <Spot x={0} y={0}>
        <ShareBot />
      </Spot>
      <Spot x={380} y={0}>
        <PreviewCard
          defaultOpen={isAlone}
          ariaLabel="Juniper"
          placement="bottom-start"
          width={240}
          content={(close) => (
            <>
              <b>Juniper</b>
              <p>Plans days out, and knows every timetable on the coast.</p>
              <Button size="sm" onClick={close} style={{ marginTop: 8 }}>
                Got it
              </Button>
            </>
          )}
        >
          <a href="#juniper">@Juniper</a>
        </PreviewCard>
      </Spot>
      <Spot x={700} y={40}>
        <Tooltip defaultOpen={isAlone} content={<FindInChat />}>
          <IconButton icon="search" aria-label="Find in chat" />
        </Tooltip>
      </Spot>
      <Spot x={700} y={120}>
        <Toolbar />
      </Spot>
      <Spot x={700} y={200}>
        <People />
      </Spot>
    </Stage>
  ),
};
export default section;

const FindInChat = () => (
  <>
    Find in chat <Kbd shortcut="Ctrl+F" />
  </>
);

const ShareBot = () => (
  <Popover.Root defaultOpen={isAlone}>
    <Popover.Trigger render={<Button trailingIcon="chevron-down" />}>Share</Popover.Trigger>
    <Popover.Content placement="bottom-start">
      <Popover.Title>Share Juniper</Popover.Title>
      <Popover.Description>
        Whoever has the link can copy this Bot. Your chats stay with you.
      </Popover.Description>
      <TextInput aria-label="Link" defaultValue="https://example.org/b/juniper" />
    </Popover.Content>
  </Popover.Root>
);

function Toolbar() {
  const [isDismissed, setIsDismissed] = useState(false);
  return (
    <InstantDismiss value={isDismissed}>
      <TooltipDelayGroup openDelay={300} closeDelay={0}>
        {(['copy', 'reply', 'pin', 'trash'] as const).map((icon) => (
          <Tooltip key={icon} content={icon}>
            <IconButton icon={icon} aria-label={icon} />
          </Tooltip>
        ))}
      </TooltipDelayGroup>
      <Button onClick={() => setIsDismissed(!isDismissed)}>
        {isDismissed ? 'With' : 'Without'} tooltips
      </Button>
    </InstantDismiss>
  );
}

const People = () => (
  <PreviewCardLayer placement="right-start" offset={6} sameAxisOnly>
    <div>
      {['Mira', 'Rhys', 'Nora'].map((name) => (
        <PreviewCardLayer.Trigger key={name} content={`${name} lives by the sea.`}>
          <button type="button" style={{ display: 'block', padding: 8 }}>
            {name}
          </button>
        </PreviewCardLayer.Trigger>
      ))}
    </div>
    <PreviewCardLayer.Popup surfaceStyle={{ padding: 12 }} maxHeight={300} />
  </PreviewCardLayer>
);
