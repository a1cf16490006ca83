import { isAlone, Spot, Stage } from '../floating/galleryStage.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Icon } from '../icon/Icon.tsx';
import { Select } from './Select.tsx';

const zones = ['Follow system', 'English', 'Cymraeg', 'Português'].map((label) => ({ value: label, label }));

const permissions = [
  { value: 'ask', label: 'Ask every time', description: 'You decide before each command runs' },
  {
    value: 'always',
    label: 'Always allow',
    labelMeta: 'Beta',
    tooltip: 'Only for folders that you have named',
  },
  { value: 'never', label: 'Never', disabled: true },
];

const section: GallerySection = {
  group: 'Floating',
  title: 'Selects',
  Content: () => (
    <Stage height={320}>
      <Spot x={0} y={0}>
        <Select.Root
          options={permissions}
          defaultValue="ask"
          ariaLabel="Commands and files"
          defaultOpen={isAlone}
        />
      </Spot>
      <Spot x={320} y={0}>
        <Select.Root options={zones} defaultValue="Cymraeg" ariaLabel="Language" />
        <Select.Root options={zones} variant="outline" placeholder="Language" ariaLabel="Language" />
        <Select.Root options={zones} variant="ghost" placeholder="Language" ariaLabel="Language" />
        <Select.Root options={zones} defaultValue="English" ariaLabel="Language" disabled />
      </Spot>
      <Spot x={320} y={48}>
        {(['sm', 'md', 'lg'] as const).map((size) => (
          <Select.Root
            key={size}
            size={size}
            shape="pill"
            leading={<Icon name="globe" />}
            options={zones}
            defaultValue="English"
            ariaLabel="Language"
            matchAnchorWidth
          />
        ))}
      </Spot>
    </Stage>
  ),
};
export default section;
