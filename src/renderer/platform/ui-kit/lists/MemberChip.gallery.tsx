import { Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Icon } from '../icon/Icon.tsx';
import { MemberChip } from './MemberChip.tsx';
import { SplitButton } from '../buttons/SplitButton.tsx';

const section: GallerySection = {
  group: 'Controls',
  title: 'Member chips and split buttons',
  Content: () => (
    <Stage height={300}>
      <Spot x={0} y={0}>
        {(['sm', 'md'] as const).map((size) => (
          <MemberChip key={size} size={size} icon={<Icon name="person" size="xs" />}>
            Mira Kessler
          </MemberChip>
        ))}
        <MemberChip size="md" onRemove={() => {}}>
          Rhys
        </MemberChip>
        <MemberChip size="md" onRemove={() => {}} revealRemoveOnHover>
          Nora Lindqvist
        </MemberChip>
      </Spot>
      <Spot x={0} y={48}>
        {(['sm', 'md', 'lg'] as const).map((size) => (
          <SplitButton key={size} size={size} items={others}>
            Always allow
          </SplitButton>
        ))}
        <SplitButton variant="primary" tone="accent" items={others}>
          Allow
        </SplitButton>
        <SplitButton items={[]}>Alone</SplitButton>
      </Spot>
    </Stage>
  ),
};
export default section;

const others = [
  { label: 'Allow once', onSelect: () => {} },
  { label: 'Allow in this folder', description: 'Also in the folders inside it', onSelect: () => {} },
  { label: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamte', onSelect: () => {} },
];
