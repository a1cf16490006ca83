import type { MessageInitShape } from '@bufbuild/protobuf';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import type { OutboundDraft } from '../../../foundation/model/bots/outboundDraft.ts';
import type { SendOrvoBotDraftRequestSchema } from '../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';

type WireDraft = NonNullable<MessageInitShape<typeof SendOrvoBotDraftRequestSchema>['draft']>;

export function outboundDraftToProto(
  outbound: OutboundDraft,
  macMail?: { machineId: string; approvalId: string },
): WireDraft {
  switch (outbound.type) {
    case 'email-draft':
      return { case: 'email', value: { ...outbound.draft, macMail } };
    case 'slack-draft':
      return { case: 'slack', value: outbound.draft };
    case 'meeting-chat-draft': {
      const { meetingId, meetingTitle, body } = outbound.draft;
      const markInternal = outbound.markInternal === true;
      return { case: 'meetingChat', value: { meetingId, meetingTitle, body, markInternal } };
    }
    case 'imessage-draft': {
      const { draft, machineId, approvalId } = outbound;
      return { case: 'imessage', value: { ...draft, machineId, approvalId } };
    }
    default:
      return unreachable(outbound);
  }
}
