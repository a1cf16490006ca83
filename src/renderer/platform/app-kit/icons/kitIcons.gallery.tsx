import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Row, Rows } from '../../gallery/galleryRows.tsx';
import { FileKindIcon } from './FileKindIcon.tsx';
import type { FileIconKind } from './fileKinds.ts';
import { useResolvedTheme } from '../../theme/useResolvedTheme.ts';
import { KitBoxScreen } from '../surface/KitBoxScreen.tsx';
import { AppIcon } from './AppIcon.tsx';
import { KitCircleMark } from './KitCircleMark.tsx';
import { KitToolIcon, toolKinds } from './KitToolIcon.tsx';

const kinds: FileIconKind[] = ['generic', 'text', 'document', 'pdf', 'markdown', 'table'];
const more: FileIconKind[] = ['json', 'image', 'video', 'audio', 'archive', 'link'];

const section: GallerySection = {
  group: 'App kit',
  title: 'Icons of files, tools and the app',
  Content: () => (
    <Rows>
      {[undefined, 40, 16].map((size) => (
        <Row key={size ?? 0} label={`files ${size ?? ''}`}>
          {[...kinds, ...more].map((kind) => (
            <FileKindIcon key={kind} kind={kind} size={size} />
          ))}
        </Row>
      ))}
      {([36, 24] as const).map((size) => (
        <Row key={size} label={`tools ${size}`}>
          {toolKinds.map((kind) => (
            <KitToolIcon key={kind} kind={kind} size={size} />
          ))}
        </Row>
      ))}
      <Row label="app">
        <AppIcon sizePx={64} />
        <KitCircleMark />
        <Screen />
      </Row>
    </Rows>
  ),
};
export default section;

const Screen = () => (
  <div style={{ width: 360 }}>
    <KitBoxScreen theme={useResolvedTheme()} />
  </div>
);
