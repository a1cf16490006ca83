import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';

export const VisualRow = ({ item }: { item: ItemOfKind<'visual'> }) => (
  <LibraryRow
    item={item}
    name={item.visual.title}
    lead={
      <span className="tamb-library__glyph">
        <Icon name="chart-line" />
      </span>
    }
  />
);
