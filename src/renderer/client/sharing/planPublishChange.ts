import { UNAVAILABLE } from './accessWriteOutcome.ts';
import { type BotPublishing, isPublished, isUnpublished } from './publishing.ts';
import type { ShareAudience, ShareChange, SharePlan, ShareRunOutcome } from './vocabulary.ts';

export interface PublishPlanContext {
  botId: string;
  audience: ShareAudience;
  canPublish: boolean;
  publishing: BotPublishing;
}

const outcomeOf = (isDone: boolean): ShareRunOutcome => (isDone ? { kind: 'updated' } : UNAVAILABLE);

/** For a link to a Bot that isn't published, and for the general access of one without an access list. */
export function planPublishChange(
  { botId, audience, canPublish, publishing }: PublishPlanContext,
  change: ShareChange,
): SharePlan | null {
  if (!canPublish) return null;
  const access = change.kind === 'set-general-access' ? change.access.kind : null;
  if (audience === 'private' && (access === 'everyone' || change.kind === 'create-link'))
    return { confirm: null, run: async () => outcomeOf(isPublished(await publishing.publish(botId))) };
  if (audience === 'shared' && access === 'invited')
    return {
      confirm: 'unpublish',
      run: async () => outcomeOf(isUnpublished(await publishing.unpublish(botId))),
    };
  return null;
}
