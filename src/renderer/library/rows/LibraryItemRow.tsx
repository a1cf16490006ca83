import type { LibraryItem } from '../items.ts';
import { AppRow } from '../sites/AppRow.tsx';
import { ExternalDocRow } from './ExternalDocRow.tsx';
import { MediaRow } from './MediaRow.tsx';
import { PageRow } from './PageRow.tsx';
import { StoreFileRow } from './StoreFileRow.tsx';
import { VisualRow } from './VisualRow.tsx';

export type ItemOfKind<Kind extends LibraryItem['kind']> = Extract<LibraryItem, { kind: Kind }>;

export function LibraryItemRow({ item }: { item: LibraryItem }) {
  switch (item.kind) {
    case 'page':
      return <PageRow item={item} />;
    case 'app':
      return <AppRow item={item} />;
    case 'external-doc':
      return <ExternalDocRow item={item} />;
    case 'media':
      return <MediaRow item={item} />;
    case 'visual':
      return <VisualRow item={item} />;
    case 'store-file':
      return <StoreFileRow item={item} />;
  }
}
