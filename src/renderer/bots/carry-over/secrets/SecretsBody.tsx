import { useState } from 'react';
import { countAnswerOf } from '../../../../card-formats/teamSharedSetup.ts';
import { RequestText } from '../../../chat/answers/RequestCard.tsx';
import { useTypedForm } from '../../../client/answers/useTypedForm.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitSecretInput } from '../../../platform/app-kit/fields/KitSecretInput.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { text } from '../messages.ts';
import { PreparingSlot, SlotActions } from '../SlotFrame.tsx';
import { SlotRead } from '../SlotRead.tsx';
import { TickList, TickRow } from '../TickRow.tsx';
import type { SlotCard } from '../useSlotCard.ts';
import { AddSecretsDialog } from './AddSecretsDialog.tsx';
import { applySecrets, secretFailureLinesOf } from './applySecrets.ts';
import { type SecretRow, secretRowsOf } from './secretRows.ts';
import { useSecretSources } from './useSecretSources.ts';

const NOTHING: ReadonlyMap<string, string> = new Map();

export function SecretsBody({ card }: { card: SlotCard }) {
  const { roster, orvoBotSecrets } = useClient();
  const { snapshotsFor, refresh } = orvoBotSecrets;
  const serverId = useStoreSelector(
    roster.snapshots,
    ({ agentsById }) => agentsById.get(card.agentId)?.serverId,
  );
  const sources = useSecretSources(card.agentId);
  if (!serverId || !sources) return <PreparingSlot card={card} />;
  return (
    <SlotRead card={card} snapshots={snapshotsFor(serverId)} refresh={() => refresh(serverId)}>
      {(botSecrets = []) => (
        <SecretChoice
          card={card}
          serverId={serverId}
          proposed={secretRowsOf(card.slot, { ...sources, botSecrets })}
        />
      )}
    </SlotRead>
  );
}

interface SecretChoiceProps {
  card: SlotCard;
  serverId: string;
  proposed: readonly SecretRow[];
}

function SecretChoice({ card: slotCard, serverId, proposed }: SecretChoiceProps) {
  const texts = useTexts();
  const { say } = texts;
  const { carryOver, add } = useClient().orvoBotSecrets;
  // In memory alone, where they outlive a look at another Bot.
  const [values, setValues, forgetValues] = useTypedForm(`setup-secrets:${serverId}`, NOTHING);
  const card: SlotCard = {
    ...slotCard,
    finish(value) {
      forgetValues();
      return slotCard.finish(value);
    },
  };
  const [isDialogOpen, setDialogOpen] = useState(false);
  const { savedKeys = [] } = card.draft;
  const rows = proposed.map((row) => {
    const done = row.done || savedKeys.includes(row.name);
    // Should the user's own secret of this name turn up later, what was typed still counts.
    const needsValue = row.needsValue || values.has(row.name);
    return {
      ...row,
      done,
      needsValue,
      isTicked: !done && card.isTicked(row.name, row.checked && card.isCurrent),
    };
  });
  const ticked = rows.filter(({ isTicked }) => isTicked);
  // Only the list shows what landed although its answer was lost.
  const given = rows
    .filter(({ name, done }) => done && (savedKeys.includes(name) || card.isTicked(name, false)))
    .map(({ name }) => name);

  const apply = () =>
    card.run('team-secrets', async () => {
      card.tick(
        ticked.map(({ name }) => name),
        true,
      );
      const outcomes = await applySecrets(ticked, values, {
        carryOverSecrets: (names) => carryOver(serverId, names),
        putSecret: (secret) => add(serverId, secret),
        report: (error) => captureError(error, { area: 'team-secrets' }),
      });
      const copied = [
        ...given,
        ...outcomes.filter(({ outcome }) => outcome === 'copied').map(({ name }) => name),
      ];
      const problems = secretFailureLinesOf(texts, outcomes);
      const resultLines = copied.length > 0 ? [say(text.copied, { 0: copied.length })] : [];
      card.change({ savedKeys: copied, resultLines, problems });
      setValues((typed) => new Map([...typed].filter(([name]) => !copied.includes(name))));
      if (problems.length === 0) await card.finish(countAnswerOf(copied.length));
    });

  const listOf = (shown: typeof rows) =>
    shown.length === 0 ? (
      <RequestText>{say(text.noSecrets)}</RequestText>
    ) : (
      <TickList>
        {shown.map(({ name, reason, pluginName, done, needsValue, isTicked }) => (
          <TickRow
            key={name}
            title={name}
            detail={reason ?? (pluginName && say(text.matchesPlugin, { pluginName }))}
            isTicked={done || isTicked}
            isDone={done}
            isDisabled={done || card.isLocked}
            onTick={(isOn) => card.tick([name], isOn)}
          >
            {needsValue && isTicked && (
              <KitSecretInput
                aria-label={say(text.valueFor, { 0: name })}
                placeholder={say(text.enterValue)}
                disabled={card.isLocked}
                secret={values.get(name) ?? ''}
                onSecretChange={(secret) => setValues(new Map(values).set(name, secret))}
              />
            )}
          </TickRow>
        ))}
      </TickList>
    );
  const lacksValue = ticked.some(({ name, needsValue }) => needsValue && !values.get(name));
  return (
    <>
      {listOf(rows.filter(({ checked, done, isTicked }) => checked || done || isTicked))}
      <SlotActions
        card={card}
        apply={{ count: ticked.length, isDisabled: lacksValue, run: apply }}
        carriedCount={given.length}
      >
        <Button
          variant="secondary"
          aria-haspopup="dialog"
          disabled={card.isLocked}
          onClick={() => setDialogOpen(true)}
        >
          {say(text.addSecrets)}
        </Button>
      </SlotActions>
      {isDialogOpen && (
        <AddSecretsDialog
          serverId={serverId}
          takenNames={rows.filter(({ done }) => done).map(({ name }) => name)}
          onAdded={(name) => card.change({ savedKeys: [...savedKeys, name] })}
          onClose={() => setDialogOpen(false)}
        >
          {listOf(rows)}
        </AddSecretsDialog>
      )}
    </>
  );
}
