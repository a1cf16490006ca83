import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { text } from './messages.ts';

export interface SourceControlFailure {
  text: MessageId;
  helpUrl?: string;
}

/** The service's own words are known by how they begin; the rest may change. */
const KNOWN: readonly (readonly [start: string, failure: SourceControlFailure])[] = [
  [
    'GitHub blocked repository access because this organization or repository uses an IP allow list.',
    {
      text: text.ipAllowList,
      helpUrl: `${outsideAddresses.website}/docs/integrations/github#ip-allow-list-configuration`,
    },
  ],
  ["The agent couldn't check out the repository", { text: text.noCheckout }],
  ['Mivren could not authenticate with', { text: text.noAccess }],
];

/** Why a run could not reach its repository, in words that can be translated. Null for any other failure. */
export const sourceControlFailureOf = (failure: string): SourceControlFailure | null =>
  KNOWN.find(([start]) => failure.startsWith(start))?.[1] ?? null;
