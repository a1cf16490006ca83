import { Row, Rows } from '../../gallery/galleryRows.tsx';
import type { GallerySection } from '../../gallery/gallerySection.ts';
import { fileIconForPath, semanticColorVar } from '../file-types/fileTypeIcons.ts';
import { Icon } from '../icon/Icon.tsx';
import { ToggleIconButton } from '../buttons/ToggleIconButton.tsx';
import { SegmentedControl, type SegmentedControlProps } from './SegmentedControl.tsx';

const Tabs = (props: Omit<SegmentedControlProps<string>, 'children'>) => (
  <SegmentedControl defaultValue="overview" aria-label="Part" {...props}>
    <SegmentedControl.Item value="overview">Overview</SegmentedControl.Item>
    <SegmentedControl.Item value="routines">Routines</SegmentedControl.Item>
    <SegmentedControl.Item value="files">Files</SegmentedControl.Item>
  </SegmentedControl>
);

const files = [
  'Makefile',
  'sort-by-day.mjs',
  'page.test.tsx',
  'LICENSE',
  'README.md',
  '.gitignore',
  'plan.xlsx',
  'a.tar.gz',
  'song.mp3',
  'x.py',
  'Dockerfile',
  'notes',
];

const section: GallerySection = {
  group: 'Controls',
  title: 'Segmented control, toggle and file types',
  Content: () => (
    <Rows>
      {(['sm', 'md', 'lg'] as const).map((size) => (
        <Row key={size} label={size}>
          <Tabs size={size} />
          <Tabs size={size} rounded />
          <Tabs size={size} variant="outline" />
          <Tabs size={size} variant="compact" />
        </Row>
      ))}
      <Row label="icons, disabled, none">
        <SegmentedControl defaultValue="dark" aria-label="Theme">
          <SegmentedControl.Item value="system">
            <Icon name="device-desktop" /> System
          </SegmentedControl.Item>
          <SegmentedControl.Item value="dark">
            <Icon name="moon" /> Dark
          </SegmentedControl.Item>
          <SegmentedControl.Item value="light">
            <Icon name="sun" /> Light
          </SegmentedControl.Item>
        </SegmentedControl>
        <Tabs disabled />
        <Tabs defaultValue="" />
      </Row>
      <Row label="full width, scaled">
        <div style={{ width: 320 }}>
          <Tabs fullWidth />
        </div>
        <div style={{ scale: 0.5 }}>
          <Tabs defaultValue="files" />
        </div>
      </Row>
      <Row label="toggle">
        <ToggleIconButton icon="pin" aria-label="Pin" />
        <ToggleIconButton icon="pin" aria-label="Pin" defaultPressed />
        <ToggleIconButton icon="copy" pressedIcon="check" variant="outline" aria-label="Copy" />
        <ToggleIconButton
          icon="copy"
          pressedIcon="check"
          variant="outline"
          tone="success"
          aria-label="Copy"
          defaultPressed
        />
        <ToggleIconButton
          icon="microphone"
          pressedIcon="microphone-slash"
          size="lg"
          aria-label="Mute"
          disabled
        />
      </Row>
      <Row label="file types">
        {files.map((file) => {
          const { char, semanticColor } = fileIconForPath(file);
          return (
            <span
              key={file}
              title={file}
              style={{ font: '24px/1 ui-file-types', color: semanticColorVar(semanticColor) }}
            >
              {char}
            </span>
          );
        })}
      </Row>
    </Rows>
  ),
};
export default section;
