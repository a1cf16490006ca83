import { useReducer, useState } from 'react';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { Button } from '../Button.tsx';
import { Checkbox } from '../controls/Checkbox.tsx';
import { KitStage } from '../galleryStage.tsx';
import { Text } from '../Text.tsx';
import { HotkeyBoundary, useAppHotkey, useAppHotkeys, useHotkey } from './HotkeyBoundary.tsx';

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Shortcuts',
  Content: () => (
    <KitStage>
      <HotkeyBoundary appHotkeys={{ add: 'Alt+A' }}>
        <Shortcuts />
      </HotkeyBoundary>
    </KitStage>
  ),
};
export default section;

function Shortcuts() {
  const [isExclusive, setIsExclusive] = useState(false);
  const { store, bindings } = useAppHotkeys();
  const [added, add] = useReducer(countUp, 0);
  const [typed, type] = useReducer(countUp, 0);
  useAppHotkey('add', add);
  useHotkey(['G', 'B'], type);
  return (
    <Rows>
      <Row label={String(bindings.add)}>
        <Text>Pressed {added}×</Text>
        <Button size="sm" onClick={() => store?.setCustomHotkey('add', bindings.add === 'F8' ? null : 'F8')}>
          Change the keys
        </Button>
      </Row>
      <Row label="G, then B">
        <Text>Pressed {typed}×</Text>
      </Row>
      <Row label="a scope">
        <HotkeyBoundary scope="gallery" exclusive enabled={isExclusive}>
          <Inner />
        </HotkeyBoundary>
        <Checkbox
          checked={isExclusive}
          onCheckedChange={setIsExclusive}
          label="Takes Alt+A, and every other"
        />
      </Row>
    </Rows>
  );
}

function Inner() {
  const [count, press] = useReducer(countUp, 0);
  useHotkey('Alt+A', press);
  return <Text>Pressed {count}×</Text>;
}

const countUp = (count: number) => count + 1;
