import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { TeamPickRefusal } from '../../../foundation/model/accounts/teamPickRefusal.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { text } from './messages.ts';

interface FailureWords {
  title: MessageId;
  body?: MessageId;
}

const wordsOfReason: Record<TeamPickRefusal['reason'], FailureWords> = {
  'not-a-member': { title: text.notAMember, body: text.notAMemberDetail },
  closed: { title: text.teamClosed, body: text.teamClosedDetail },
  superseded: { title: text.superseded },
  departed: { title: text.departed },
  failed: { title: text.notSwitched },
};

export function teamSwitchFailureWords(error: unknown): FailureWords {
  const refusal = error instanceof ClientError ? error.failure.tambTeamPickRefusal : undefined;
  return wordsOfReason[refusal?.reason ?? 'failed'];
}
