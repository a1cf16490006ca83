import { listedAppStatusOf } from '../../app-publishing/publishStatus.ts';
import { PublishedAppMark } from '../../app-publishing/PublishedAppMark.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import type { ItemOfKind } from '../rows/LibraryItemRow.tsx';
import { LibraryRow } from '../rows/LibraryRow.tsx';

export function AppRow({ item }: { item: ItemOfKind<'app'> }) {
  const { proposal } = item.app;
  return (
    <LibraryRow
      item={item}
      name={proposal.slug}
      lead={<PublishedAppMark sizePx={28} />}
      meta={listedAppStatusOf(proposal, useTexts()).text}
    />
  );
}
