import { useEffect } from 'react';
import type { Machine } from '../../../../contracts/host/machines.ts';
import {
  isTambLocalToolPermissionAdminEnforced,
  resolveTambLocalToolPermission,
  TAMB_DEFAULT_LOCAL_TOOL_PERMISSION,
} from '../../../../foundation/model/settings/localToolPermission.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useLocalToolPermissionAction } from '../../../client/preferences/useLocalToolPermissionAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitSelect } from '../../../platform/app-kit/fields/KitSelect.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { text as shared } from '../messages.ts';
import { useTeamCeiling } from '../useTeamCeiling.ts';
import { text } from './messages.ts';

const CHOICES = ['always', 'ask', 'never'] as const;

/**
 * How freely Bots may work on a machine; null means this computer. For this computer, the host says what applies, since
 * a stricter choice takes effect there before the account's list has it.
 */
export function useExecutionPermission(machine: Machine | null, label: string) {
  const say = useTranslate();
  const { localToolPermission: store } = useClient();
  const team = useTeamCeiling();
  const saving = useLocalToolPermissionAction();
  const own = useStore(store.snapshots);
  const needsOwn = machine === null || machine.isCurrent;
  const listed = machine?.localToolPermission;
  // By the time the list shows a choice from another computer, the host has adopted it.
  useEffect(() => {
    if (needsOwn) void store.refresh();
  }, [needsOwn, store, listed]);

  const stored = needsOwn
    ? shownValue(own)
    : (machine.localToolPermission ?? TAMB_DEFAULT_LOCAL_TOOL_PERMISSION);
  if (team.hasFailed || (!stored && own.status === 'failed')) {
    const retry = () => {
      team.retry();
      if (needsOwn) void store.refresh();
    };
    const control = (
      <Button variant="secondary" onClick={retry}>
        {say(shared.retry)}
      </Button>
    );
    return { control, failure: say(shared.notLoaded) };
  }
  const control = stored && team.isKnown && (
    <KitSelect
      ariaLabel={label}
      value={saving.pendingPermission ?? resolveTambLocalToolPermission(stored, team.ceiling)}
      options={CHOICES.map((value) => ({
        value,
        label: say(shared[value]),
        ...(value === 'always' && { description: say(text.alwaysCovers) }),
        disabled: isTambLocalToolPermissionAdminEnforced(value, team.ceiling),
      }))}
      onValueChange={(value) => value && saving.dispatchPermission(value, machine?.machineId)}
    />
  );
  return { control, failure: saving.failure !== null && say(shared.notSaved), note: team.note };
}

export function ExecutionPermissionRow({ machine }: { machine: Machine | null }) {
  const { control, failure, note } = useExecutionPermission(machine, useTranslate()(text.executionHere));
  return (
    <SettingCard anchorId="local-execution" description={note} failure={failure}>
      {control}
    </SettingCard>
  );
}
