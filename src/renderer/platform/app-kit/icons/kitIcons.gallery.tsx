import type { GallerySection } from '../../gallery/gallerySection.ts';
import { Row, Rows } from '../../gallery/galleryRows.tsx';
import { FileKindIcon } from './FileKindIcon.tsx';
import type { FileIconKind } from './fileKinds.ts';
import { AppIcon } from './AppIcon.tsx';

const kinds: FileIconKind[] = ['generic', 'text', 'document', 'pdf', 'markdown', 'table'];
const more: FileIconKind[] = ['json', 'image', 'video', 'audio', 'archive', 'link'];

const section: GallerySection = {
  group: 'App kit',
  title: 'Icons of files and of the app',
  Content: () => (
    <Rows>
      {[undefined, 40, 16].map((size) => (
        <Row key={size ?? 0} label={`files ${size ?? ''}`}>
          {[...kinds, ...more].map((kind) => (
            <FileKindIcon key={kind} kind={kind} size={size} />
          ))}
        </Row>
      ))}
      <Row label="app">
        <AppIcon sizePx={64} />
      </Row>
    </Rows>
  ),
};
export default section;
