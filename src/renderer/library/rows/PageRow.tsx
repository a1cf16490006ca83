import type { PageVisibility } from '../../../contracts/host/library.ts';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useLibraryScope } from '../libraryContext.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { DeletePageItem } from '../pages/DeletePageItem.tsx';
import { canSharePage } from '../pages/LibraryPageShareDialog.tsx';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';

const LibraryPageGlyph = ({ kind }: { kind: 'canvas' | 'document' }) => (
  <span data-library-page-glyph={kind}>
    <FileKindIcon kind={kind} size={28} />
  </span>
);

const marks = {
  team: { icon: 'people', label: text.sharedWithTeam },
  public: { icon: 'globe', label: text.anyoneWithLink },
} as const;

/** Says who else can see a page. Shows nothing for a page that only its owner sees. */
function LibraryPageShareMark({ visibility }: { visibility: PageVisibility }) {
  const say = useTranslate();
  if (visibility !== 'team' && visibility !== 'public') return null;
  const { icon, label } = marks[visibility];
  return (
    <span
      className="tamb-library__share"
      role="img"
      aria-label={say(label)}
      title={say(label)}
      data-library-page-share-mark={visibility}
      data-share-icon={icon}
    >
      <Icon name={icon} />
    </span>
  );
}

export function PageRow({ item }: { item: ItemOfKind<'page'> }) {
  const say = useTranslate();
  const { page } = item;
  const sharedBy = page.kind === 'canvas' ? page.sharedByTeammate : undefined;
  const { share } = useLibraryScope();
  return (
    <LibraryRow
      item={item}
      name={page.title || say(sharedText.untitled)}
      lead={<LibraryPageGlyph kind={page.kind} />}
      {...(sharedBy && { meta: say(text.sharedBy, { name: sharedBy }) })}
      accessory={<LibraryPageShareMark visibility={page.visibility} />}
      actions={
        canSharePage(page) && (
          <KitMenu.Item leading={<Icon name="arrow-bracket-from-up" />} onSelect={() => share(item)}>
            {say(sharedText.share)}
          </KitMenu.Item>
        )
      }
      afterPin={
        page.kind === 'canvas' &&
        sharedBy === undefined && <DeletePageItem itemKey={item.key} canvas={page} />
      }
    />
  );
}
