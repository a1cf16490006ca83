import { useEffect } from 'react';
import type { LibraryDoc } from '../../../contracts/host/library.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { ExternalDocProvider } from '../../../foundation/model/links/externalDocLinks.ts';
import { looksLikeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { useLinkPreviewRecord } from '../../chat/links/linkPreviewFacts.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { ToolIcon } from '../../platform/brand-icons/ToolIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import type { ItemOfKind } from './LibraryItemRow.tsx';
import { LibraryRow } from './LibraryRow.tsx';
import { CopyLinkItem } from './MediaRow.tsx';

const providers: Readonly<Record<ExternalDocProvider, { label: MessageId; icon: string | null }>> = {
  'google-document': { label: text.googleDocument, icon: 'googledocs' },
  'google-sheet': { label: text.googleSheet, icon: 'googlesheets' },
  'google-slides': { label: text.googleSlides, icon: 'googleslides' },
  'google-drive-file': { label: text.googleFile, icon: 'googledrive' },
  'google-calendar-event': { label: text.calendarEvent, icon: 'googlecalendar' },
  onedrive: { label: text.oneDrive, icon: null },
  sharepoint: { label: text.sharePoint, icon: null },
  'linear-issue': { label: text.linearIssue, icon: 'linear' },
  'linear-document': { label: text.linearDocument, icon: 'linear' },
  'jira-issue': { label: text.jiraIssue, icon: 'jira' },
  'confluence-page': { label: text.confluencePage, icon: 'confluence' },
  'github-gist': { label: text.gist, icon: 'github' },
  'github-pull-request': { label: text.pullRequest, icon: 'github' },
  'github-issue': { label: text.githubIssue, icon: 'github' },
  'github-file': { label: text.githubFile, icon: 'github' },
};
const other = { label: text.document, icon: null };

export const externalDocKindOf = ({ provider }: Pick<LibraryDoc, 'provider'>) =>
  (providers as Partial<Record<string, (typeof providers)[ExternalDocProvider]>>)[provider] ?? other;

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
