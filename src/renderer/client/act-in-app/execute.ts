import { realClock } from '../../../foundation/clock.ts';
import type { AppLink } from '../../../foundation/deeplink/appLinks.ts';
import { refuseEarlyPresses } from '../../platform/stray-input/earlyPress.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import type { Client } from '../client.ts';
import { isServedLink } from '../links/servedLinks.ts';
import { VoiceCallPhases } from '../speech/calls/callPhases.ts';
import { type NavigateBinding, paneTabOf, resolveInAppAction, type SettingBinding } from './actionTable.ts';
import type { BotActionsStore } from './botActionsStore.ts';
import { text } from './messages.ts';
import { type OpenUnaskedDeps, type Opening, openUnasked, UNSEEN_MS } from './openUnasked.ts';
import type { ActionOutcome, InAppRequest } from './outcomes.ts';
import type { ActInAppOptions } from './wireActInApp.ts';

type Context = NonNullable<ActInAppOptions['actInApp']> &
  OpenUnaskedDeps & { client: Client; affordances: BotActionsStore };

export async function executeInAppAction(
  request: InAppRequest,
  agentId: string,
  context: Context,
): Promise<ActionOutcome> {
  const binding = resolveInAppAction(request);
  if (typeof binding === 'string') return binding;
  switch (binding.kind) {
    case 'setting':
      return runSetting(binding, request.value, context);
    case 'navigate':
      return navigate(binding, request.value, agentId, context);
    case 'start':
      return offerCall(agentId, context);
  }
}

/** A call opens the microphone and ends another call, so only the user's own press begins it. */
function offerCall(agentId: string, { client, affordances }: Context): ActionOutcome {
  const agent = client.roster.agentNow(agentId);
  if (!agent || !client.voiceCalls.canBeCalled(agent)) return 'failed';
  const call = client.voiceCalls.snapshots.get();
  if (call?.agentId === agentId && VoiceCallPhases.isCallUnderway(call.phase)) return 'navigated';
  const offer = () => {
    const shownAt = realClock.monotonicNow();
    affordances.show({
      kind: 'offer',
      text: translate(text.wantsToTalk, { name: agent.name.trim() || 'Bot' }),
      label: translate(text.call),
      open() {
        if (realClock.monotonicNow() - shownAt < UNSEEN_MS) offer();
        else affordances.startVoiceCall(agentId);
      },
    });
  };
  offer();
  return 'opened-for-user';
}

async function runSetting(
  setting: SettingBinding,
  value: string | undefined,
  context: Context,
): Promise<ActionOutcome> {
  const { client, affordances } = context;
  const { anchor, inPlace } = setting;
  // Asked for when it is needed, since the change may be that of the language.
  const label = () => context.settingLabel(anchor);
  const tell = (words: string | (() => string)) =>
    affordances.show({ kind: 'notice', tone: 'info', text: words });
  const openForUser = (wanted?: string) => {
    const suggestion =
      wanted !== undefined && translate(text.openedFor, { label: label(), shown: setting.show(wanted) });
    const offer = suggestion || translate(text.wantsToShow, { label: label() });
    const open = (opening: Opening) =>
      context.openLink({ version: 1, route: 'settings', id: anchor }, opening);
    if (openUnasked(context, offer, open)) tell(suggestion || translate(text.opened, { label: label() }));
    return 'opened-for-user' as const;
  };
  if (setting.isGuarded) return openForUser();
  if (!inPlace) return openForUser(value);
  if (value === undefined) return 'bad-value';
  const before = inPlace.read(client);
  if (before === null) return openForUser(value);

  const apply = async (next: string) => {
    try {
      await inPlace.apply(client, next);
      return true;
    } catch (error) {
      affordances.show({
        kind: 'notice',
        tone: 'error',
        text: translate(text.notChanged, { label: label() }),
      });
      context.onError?.(error);
      return false;
    }
  };
  if (!(await apply(value))) return 'failed';
  affordances.show({
    kind: 'undo',
    text: () => translate(text.changed, { label: label(), shown: setting.show(value) }),
    async undo() {
      if (before === value) affordances.dismiss();
      else if (await apply(before))
        tell(() => translate(text.restored, { label: label(), restored: setting.show(before) }));
    },
  });
  return 'applied';
}

function navigate(
  { route }: NavigateBinding,
  value: string | undefined,
  agentId: string,
  context: Context,
): ActionOutcome {
  const follow = (link: AppLink) => {
    if (!isServedLink(link)) return 'failed';
    openUnasked(context, translate(text.wantsToOpen), (opening) => context.openLink(link, opening));
    return 'navigated';
  };
  if (route === 'marketplace') return follow({ version: 1, route });
  if (route === 'thread')
    return value ? follow({ version: 1, route, agent: agentId, id: value }) : 'bad-value';
  const overviewTab = paneTabOf(value);
  if (!overviewTab) return 'bad-value';
  let isServed = true;
  openUnasked(context, translate(text.wantsToOpen), ({ isUnasked }) => {
    isServed = context.affordances.openPane({ agentId, overviewTab });
    if (isServed && isUnasked) refuseEarlyPresses('info-pane');
  });
  return isServed ? 'navigated' : 'failed';
}
