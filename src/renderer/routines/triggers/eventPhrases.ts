import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

type Phrases = ReadonlyMap<unknown, MessageId>;

const phrases = (byEvent: Record<string, MessageId>): Phrases => new Map(Object.entries(byEvent));

export const EVENT_PHRASES = {
  github: phrases({
    'pr-opened': text.prOpened,
    'pr-merged': text.prMerged,
    'pr-closed': text.prClosed,
    'pr-pushed': text.prUpdated,
    'pr-comment': text.prComment,
    'inline-review-comment': text.inlineReviewComment,
    'review-requested': text.reviewRequested,
    'review-approved': text.reviewApproved,
    'review-changes-requested': text.reviewChangesRequested,
    'review-commented': text.reviewCommented,
    'review-thread-resolved': text.reviewThreadResolved,
    'review-thread-unresolved': text.reviewThreadReopened,
    'issue-assigned': text.issueAssigned,
    'ci-passed': text.ciPassed,
    'ci-failed': text.ciFailed,
  }),
  linear: phrases({
    issueCreated: text.linearCreated,
    statusChanged: text.linearStatus,
    endOfCycle: text.linearCycle,
  }),
  sentry: phrases({
    issueCreated: text.sentryCreated,
    issueResolved: text.sentryResolved,
    issueUnresolved: text.sentryUnresolved,
    issueAssigned: text.sentryAssigned,
    issueArchived: text.sentryArchived,
    issueAny: text.sentryAny,
  }),
  pagerduty: phrases({
    incidentTriggered: text.incidentTriggered,
    incidentAcknowledged: text.incidentAcknowledged,
    incidentEscalated: text.incidentEscalated,
    incidentResolved: text.incidentResolved,
    incidentAny: text.incidentAny,
  }),
};
