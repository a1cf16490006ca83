import type { GallerySection } from '../../gallery/gallerySection.ts';
import { useResolvedTheme } from '../../theme/usePreferences.ts';
import { Row, Rows } from '../../gallery/galleryRows.tsx';
import { KitBoxScreen } from '../surface/KitBoxScreen.tsx';
import { FileKindIcon } from './FileKindIcon.tsx';
import type { FileIconKind } from './fileKinds.ts';
import { KitToolIcon, type ToolKind } from './KitToolIcon.tsx';
import { AppIcon, KitCircleMark } from './marks.tsx';

const kinds: FileIconKind[] = ['generic', 'text', 'document', 'pdf', 'markdown', 'table'];
const more: FileIconKind[] = ['json', 'image', 'video', 'audio', 'archive', 'link'];
const tools: ToolKind[] = ['terminal', 'files', 'browser', 'search', 'mail', 'messages'];

const section: GallerySection = {
  group: 'App kit',
  title: 'Icons of files and tools',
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
          {[...tools, 'calendar' as const, 'computer' as const, 'code' as const].map((kind) => (
            <KitToolIcon key={kind} kind={kind} size={size} />
          ))}
        </Row>
      ))}
      <Row label="marks">
        <KitCircleMark />
        <AppIcon sizePx={64} />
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
