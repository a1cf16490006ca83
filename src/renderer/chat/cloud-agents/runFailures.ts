import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { text } from './messages.ts';

export interface SourceControlFailure {
  text: MessageId;
  helpUrl?: string;
}

/** The service's messages are recognised by how they begin; the rest may change. */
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

/** What a model's provider refuses will be refused again, however often it is tried. */
const LASTING_FAILURES: ReadonlySet<string> = new Set([
  'NonRetryableProviderError',
  'provider_400_invalid_request',
  'provider_401_auth_rejected',
  'provider_404_not_found',
  'provider_413_context_too_large',
  'provider_429_quota_exceeded',
  'provider_4xx_rejected',
  'provider_5xx_terminal',
  'provider_image_rejected',
  'provider_user_blocked',
]);

/** Takes the name of an error or the code of a failure. */
export const isRetriedFailure = (nameOrCode: string): boolean => !LASTING_FAILURES.has(nameOrCode);
