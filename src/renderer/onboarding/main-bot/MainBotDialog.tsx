import { AgentPhotoOrMark } from '../../avatars/AgentAvatar.tsx';
import { ONBOARDING_BOT } from '../../client/account/first-run/onboardingBot.ts';
import { botTintVariables } from '../../chat/chips/botTint.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { canBeMain } from '../../client/roster/mainAgent.ts';
import { isTeamBotSurface } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useSteadyOrder } from '../../../foundation/page/useSteadyOrder.ts';
import {
  KitDialogAction,
  KitDialogActions,
  KitDialogActionsSpacer,
} from '../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialog,
  KitDialogBody,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Radio, RadioGroup } from '../../platform/ui-kit/choices/Radio.tsx';
import type { MainAgentChooserEvent, MainAgentChooserState } from './chooserState.ts';
import './mainBot.css';
import { text } from './messages.ts';

interface MainBotDialogProps {
  state: Extract<MainAgentChooserState, { kind: 'open' }>;
  send: (event: MainAgentChooserEvent) => void;
}

/** Introduces the main Bot, and has the user pick or make one. */
export function MainBotDialog({ state, send }: MainBotDialogProps) {
  const say = useTranslate();
  const { mainAgent, roster, selection, accountScope } = useClient();

  async function settle(work: Promise<unknown>, failure: MessageId) {
    const account = accountScope();
    try {
      await work;
      send(account.aborted ? { kind: 'aborted' } : { kind: 'settled', result: 'ok' });
    } catch (error) {
      captureError(error, { area: 'main-bot', level: 'warning' });
      send(account.aborted ? { kind: 'aborted' } : { kind: 'settled', result: { failure } });
    }
  }
  const create = async () => {
    const { outcome, agentId } = await mainAgent.ensureDefaultMainAgent();
    if (outcome === 'tombstoned' || outcome === 'pinned_full' || outcome === 'busy')
      throw new Error(`No main Bot was made: ${outcome}`);
    const found = await roster.findAgent(agentId);
    if (found.kind === 'found') selection.select(agentId);
  };

  const isIntro = state.step === 'intro';
  const hasChoice = useStoreSelector(roster.snapshots, ({ agents }) => agents.rows.some(isOffered));
  return (
    <KitDialog
      open
      onClose={() => send({ kind: 'dismiss' })}
      isDismissable={!state.busy}
      isAnimated
      isUnasked
      size="sm"
    >
      {isIntro && (
        <div className="tamb-main-bot__mark">
          <BotMascot
            body={ONBOARDING_BOT.avatarShape}
            appearance={{ ink: themeInk(ONBOARDING_BOT.avatarColor), cutout: false }}
            size={96}
            state="happy"
          />
        </div>
      )}
      <KitDialogHeader>
        <KitDialogTitle>{say(isIntro ? text.introTitle : text.choose)}</KitDialogTitle>
        <KitDialogDescription size="md" color="secondary">
          {say(isIntro ? text.intro : text.noTeamBots)}
        </KitDialogDescription>
      </KitDialogHeader>
      {!isIntro && (
        <KitDialogBody>
          <BotChoice
            pickedId={state.pickedId}
            isBusy={state.busy !== null}
            onPick={(agentId) => send({ kind: 'pick', agentId })}
          />
        </KitDialogBody>
      )}
      {state.error && (
        <p className="tamb-main-bot__problem" role="alert">
          {say(state.error)}
        </p>
      )}
      {isIntro ? (
        <KitDialogActions>
          {hasChoice && (
            <KitDialogAction disabled={state.busy !== null} onClick={() => send({ kind: 'useExisting' })}>
              {say(text.choose)}
            </KitDialogAction>
          )}
          <KitDialogAction
            variant="primary"
            className="tamb-main-bot__create"
            style={botTintVariables({ kind: 'botTint', hue: ONBOARDING_BOT.avatarColor })}
            isPending={state.busy === 'add'}
            pendingLabel={say(text.creating)}
            onClick={() => {
              send({ kind: 'addNow' });
              void settle(create(), text.notCreated);
            }}
          >
            {say(text.create)}
          </KitDialogAction>
        </KitDialogActions>
      ) : (
        <KitDialogActions>
          <KitDialogAction disabled={state.busy !== null} onClick={() => send({ kind: 'back' })}>
            {say(text.back)}
          </KitDialogAction>
          <KitDialogActionsSpacer />
          <KitDialogAction
            variant="primary"
            disabled={state.pickedId === null}
            isPending={state.busy === 'set'}
            pendingLabel={say(text.saving)}
            onClick={() => {
              if (state.pickedId === null) return;
              send({ kind: 'confirm' });
              void settle(mainAgent.setMainAgent(state.pickedId), text.notSet);
            }}
          >
            {say(text.confirm)}
          </KitDialogAction>
        </KitDialogActions>
      )}
    </KitDialog>
  );
}

const isOffered = (bot: AgentRow) => canBeMain(bot) && !bot.isHiddenFromSidebar;

interface BotChoiceProps {
  pickedId: string | null;
  isBusy: boolean;
  onPick: (agentId: string) => void;
}

function BotChoice({ pickedId, isBusy, onPick }: BotChoiceProps) {
  const say = useTranslate();
  const bots = useSteadyOrder(
    useStoreSelector(useClient().roster.snapshots, ({ agents }) => agents.rows.filter(isOffered)),
    'id',
  );
  if (bots.length === 0) return <p>{say(text.noBots)}</p>;
  return (
    <RadioGroup
      className="tamb-main-bot__choice"
      aria-label={say(text.choose)}
      disabled={isBusy}
      value={pickedId}
      onValueChange={(id) => onPick(id as string)}
    >
      {bots.map((bot) => (
        <label key={bot.id} data-checked={bot.id === pickedId || undefined}>
          <Radio value={bot.id} disabled={isTeamBotSurface(bot)} />
          <AgentPhotoOrMark agent={bot} sizePx={28} />
          <bdi>{bot.name}</bdi>
        </label>
      ))}
    </RadioGroup>
  );
}
