import type { LibraryDoc } from '../../contracts/host/library.ts';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import type { ExternalDocProvider } from '../../foundation/model/links/externalDocLinks.ts';
import { text } from './messages.ts';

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
