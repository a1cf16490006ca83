import {
  type AppVisibility,
  PUBLISH_STEPS,
  type PublishProposal,
  type PublishRefusal,
} from '../../contracts/coordinator/cloudAgents.ts';
import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { outsideAddresses } from '../../foundation/model/addresses/outsideAddresses.ts';
import { isOneOf } from '../../foundation/validate/records.ts';
import { text } from './messages.ts';

/** How the publishing of an app is put into words, for its card and for the library. */

export type StepState = 'done' | 'current' | 'failed' | 'pending';
export interface DrawnStep {
  key: (typeof PUBLISH_STEPS)[number];
  state: StepState;
}

export function stepsOf(step: string | undefined): DrawnStep[] {
  const current = PUBLISH_STEPS.findIndex((key) => key === step);
  const stateOf = (index: number): StepState => {
    if (step === 'ready') return 'done';
    if (step === 'failed') return index === 0 ? 'failed' : 'pending';
    if (current < 0 || index > current) return 'pending';
    return index === current ? 'current' : 'done';
  };
  return PUBLISH_STEPS.map((key, index) => ({ key, state: stateOf(index) }));
}

const stepLabels = { reviewing: text.reviewing, building: text.building, deploying: text.deploying };
const doneLabels = { reviewing: text.reviewed, building: text.built, deploying: text.deployed };
export const stepLabelOf = ({ key, state }: DrawnStep): MessageId =>
  (state === 'done' ? doneLabels : stepLabels)[key];

const isUnknownStep = (step: string | undefined) => step === undefined || step === 'unknown';

/** Names the step if the app knows it. */
function movingText({ say }: Texts, step: string | undefined, isUpdate: boolean): string {
  if (!isOneOf(PUBLISH_STEPS, step)) return say(isUpdate ? text.updating : text.publishing);
  return say(isUpdate ? text.updatingAt : text.publishingAt, { currentLabel: say(stepLabels[step]) });
}

export interface StatusLabel {
  kind: 'muted' | 'success' | 'danger';
  label: string;
}

/** Null while the proposal waits for the user. */
export function statusLabelOf(
  { status, decidedVia, isAutomatic = false, publish = {} }: PublishProposal,
  texts: Texts,
): StatusLabel | null {
  const { say } = texts;
  const muted = (id: MessageId): StatusLabel => ({ kind: 'muted', label: say(id) });
  switch (status) {
    case 'pending':
      return null;
    case 'confirming':
      return muted(isAutomatic ? text.updating : text.publishing);
    case 'dismissed':
      return muted(decidedVia === 'superseded' ? text.superseded : text.notPublished);
    case 'published': {
      const { step, unpublished } = publish;
      if (unpublished) return muted(text.unpublished);
      if (step === 'ready') return { kind: 'success', label: say(isAutomatic ? text.updated : text.live) };
      if (step === 'failed')
        return { kind: 'danger', label: say(isAutomatic ? text.updateFailed : text.failed) };
      if (isUnknownStep(step)) return muted(isAutomatic ? text.updated : text.published);
      return { kind: 'muted', label: movingText(texts, step, isAutomatic) };
    }
  }
}

const visibilityLabels: Record<AppVisibility, MessageId> = {
  private: text.privateLabel,
  team: text.teamLabel,
  public: text.publicLabel,
};
export const visibilityLabelOf = (visibility: AppVisibility): MessageId => visibilityLabels[visibility];

/** The same as a sentence. */
export const canOpenLabelOf = (visibility: AppVisibility): MessageId => text[visibility];

/** The status of an app in a list. */
export function listedAppStatusOf(
  { status, publish = {}, url, visibility }: PublishProposal,
  texts: Texts,
): { text: string; tone: 'muted' | 'danger' } {
  const { say } = texts;
  const muted = (words: string) => ({ text: words, tone: 'muted' as const });
  switch (status) {
    case 'pending':
      return muted(say(text.notPublishedYet));
    case 'confirming':
      return muted(say(text.publishing));
    case 'dismissed':
      return muted(say(text.notPublished));
    case 'published': {
      const { step, unpublished } = publish;
      if (unpublished) return muted(say(text.unpublished));
      if (step === 'failed') return { text: say(text.failed), tone: 'danger' };
      if (step !== 'ready' && !isUnknownStep(step)) return muted(movingText(texts, step, false));
      const host = URL.parse(url ?? '')?.host;
      const label = say(visibilityLabels[visibility]);
      return muted(host ? `${host} · ${label}` : label);
    }
  }
}

const portal = new URL(outsideAddresses.website).host;

export function refusalTextOf({ reason, message }: PublishRefusal, { say }: Texts): string {
  switch (reason) {
    case 'decided_elsewhere':
      return say(text.decidedElsewhere);
    case 'content_changed':
      return say(text.contentChanged);
    case 'superseded':
      return say(text.supersededNote);
    case 'not_found':
      return say(text.notFound);
    case 'run_gone':
      return say(text.runGone);
    case 'app_missing':
      return say(text.appMissing, { portal });
    default:
      return message || say(text.actionFailed);
  }
}

const places: Record<string, MessageId | undefined> = {
  card: text.viaCard,
  portal: text.viaPortal,
  auto: text.viaAuto,
};

/** What has become of a proposal, and why. */
export function decisionNoteOf(
  { status, decidedVia = '', isAutomatic, publish = {} }: PublishProposal,
  { say }: Texts,
): string | null {
  const place = places[decidedVia];
  if (status === 'dismissed') {
    if (decidedVia === 'superseded') return say(text.supersededNote);
    return place ? say(text.dismissedVia, { via: say(place) }) : say(text.dismissed, { portal });
  }
  if (status !== 'published') return null;
  if (publish.step === 'failed') return publish.errorMessage || say(text.publishFailed);
  if (publish.step === 'unknown') return say(text.statusUnknown, { portal });
  if (decidedVia === 'portal' && place) return say(text.publishedVia, { via: say(place) });
  return isAutomatic ? say(text.applied) : null;
}

const stopReasons: Record<string, MessageId | undefined> = {
  user: text.stoppedByUser,
  timeout: text.stoppedByTimeout,
  policy: text.stoppedByPolicy,
};
export const stoppedReviewLabelOf = (reason: string): MessageId => stopReasons[reason] ?? text.stoppedByUser;
