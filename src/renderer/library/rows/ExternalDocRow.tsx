import { useEffect } from 'react';
import type { LibraryDoc } from '../../../contracts/host/library.ts';
import { looksLikeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { useLinkPreviewRecord } from '../../chat/links/linkPreviewFacts.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { externalDocKindOf } from '../externalDocKinds.ts';
import { text } from '../messages.ts';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';
import { CopyLinkItem } from './MediaRow.tsx';

/** The document's own title, else its page's, else what kind of document it is. */
function useExternalDocTitle(doc: LibraryDoc): string {
  const say = useTranslate();
  const { linkMetadata } = useClient();
  const { title, url } = doc;
  useEffect(() => {
    if (title === null) linkMetadata.loadText(url);
  }, [linkMetadata, title, url]);
  const found = useLinkPreviewRecord(url)?.title;
  return title ?? (found && !looksLikeWebAddress(found) ? found : say(externalDocKindOf(doc).label));
}

function LibraryDocGlyph({ doc }: { doc: LibraryDoc }) {
  const say = useTranslate();
  const { icon, label } = externalDocKindOf(doc);
  return (
    <span data-library-doc-glyph={icon ?? 'generic'}>
      {icon ? (
        <ToolIcon iconId={icon} name={say(label)} size={28} />
      ) : (
        <FileKindIcon kind="generic" size={28} />
      )}
    </span>
  );
}

export function ExternalDocRow({ item }: { item: ItemOfKind<'external-doc'> }) {
  const say = useTranslate();
  const openLink = useLinkOpener();
  const { doc } = item;
  return (
    <LibraryRow
      item={item}
      name={useExternalDocTitle(doc)}
      tooltip={doc.url}
      lead={<LibraryDocGlyph doc={doc} />}
      onOpen={() => openLink(doc.url)}
      actions={<CopyLinkItem url={doc.url} label={say(text.copyLink)} />}
    />
  );
}
