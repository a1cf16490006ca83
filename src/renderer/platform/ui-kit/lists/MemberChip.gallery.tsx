import { useState } from 'react';
import { Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Button } from '../buttons/Button.tsx';
import { Icon } from '../icon/Icon.tsx';
import { ListCard } from './ListCard.tsx';
import { MemberChip } from './MemberChip.tsx';
import { SplitButton } from '../buttons/SplitButton.tsx';

const section: GallerySection = {
  group: 'Controls',
  title: 'List cards, member chips and split buttons',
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
      <Spot x={560} y={0}>
        <ListCard style={{ width: 200 }}>{['Dover', 'Tenby', 'Whitby'].map(drawTown)}</ListCard>
      </Spot>
      <Spot x={800} y={0}>
        <Towns />
      </Spot>
    </Stage>
  ),
};
export default section;

const drawTown = (name: string) => (
  <li key={name} style={{ padding: '8px 16px' }}>
    {name}
  </li>
);

function Towns() {
  const [towns, setTowns] = useState(['Dover', 'Tenby']);
  return (
    <div>
      <ListCard layout="pieces" style={{ width: 200, marginBottom: 8 }}>
        {towns.map(drawTown)}
      </ListCard>
      <Button onClick={() => setTowns([...towns, `Town ${towns.length + 1}`])}>Add</Button>{' '}
      <Button onClick={() => setTowns(towns.slice(1))}>Remove</Button>
    </div>
  );
}

const others = [
  { label: 'Allow once', onSelect: () => {} },
  { label: 'Allow in this folder', description: 'Also in the folders inside it', onSelect: () => {} },
  { label: 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamte', onSelect: () => {} },
];
