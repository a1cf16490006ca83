import { joinPhrasePieces } from '../../../foundation/messages/joinPhrasePieces.ts';
import { useState } from 'react';
import type { TeamTailnet } from '../../../contracts/host/tailnets.ts';
import { useSingleFlightSave } from '../../client/actions/useSingleFlightSave.ts';
import { suffixesOfTeam, type TeamTailnetEdit } from '../../client/integrations/teamTailnets.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import { type FoundTailnet, useTeamTailnetDiscovery } from './useTeamTailnetDiscovery.ts';

/** The prefix by which a team's own access rules let the boxes in. */
const DEVICE_PREFIX = 'orvobot-team-';

/** What is about to change for all members. */
interface PendingChange {
  edit: TeamTailnetEdit;
  /** The tailnet's name. */
  name: string;
}

/** For those who manage the team. Whatever they change, they are first told what it means for the others. */
export function TeamTailnetPanel({ team }: { team: TeamTailnet }) {
  const { say, locale } = useTexts();
  const { teamTailnets } = useClient();
  const { teamId, tailnetNames = {}, multipleAvailable, memberDeviceCount } = team;
  const suffixes = suffixesOfTeam(team);
  const [pending, setPending] = useState<PendingChange | null>(null);
  const saving = useSingleFlightSave();
  const toastOnceClosed = useToastOnceClosed();
  const plan = (edit: TeamTailnetEdit, name = '') => {
    saving.clearError();
    setPending({ edit, name });
  };
  const discovery = useTeamTailnetDiscovery(teamId, ({ magicDnsSuffix, tailnetName }: FoundTailnet) =>
    plan({ kind: 'add', magicDnsSuffix }, tailnetName ?? magicDnsSuffix),
  );
  const isBusy = saving.isSaving || discovery.phase === 'signing_in';
  const confirm = async () => {
    if (!pending || teamId === undefined) return;
    const save = () => teamTailnets.editTeam(teamId, pending.edit);
    if (await saving.run(save, say(text.refused))) setPending(null);
    else toastOnceClosed(say(text.refused));
  };
  const nameOf = (suffix: string) => tailnetNames[suffix] || suffix;
  return (
    <>
      <div className="tamb-settings-section__card">
        {suffixes.map((suffix) => (
          <SettingLine
            key={suffix}
            label={<bdi>{nameOf(suffix)}</bdi>}
            description={nameOf(suffix) !== suffix && <bdi>{suffix}</bdi>}
          >
            {suffixes.length > 1 && (
              <Button
                size="sm"
                aria-label={say(text.removeNamed, { name: nameOf(suffix) })}
                disabled={isBusy}
                onClick={() => plan({ kind: 'remove', magicDnsSuffix: suffix }, nameOf(suffix))}
              >
                {say(text.remove)}
              </Button>
            )}
          </SettingLine>
        ))}
        <SettingLine description={suffixes.length === 0 && say(text.offText)}>
          {(suffixes.length === 0 || multipleAvailable) && (
            <Button
              size="sm"
              isPending={discovery.phase === 'signing_in'}
              pendingLabel={say(text.enabling)}
              disabled={isBusy}
              onClick={() => void discovery.start()}
            >
              {say(suffixes.length === 0 ? text.enable : text.addAnother)}
            </Button>
          )}
          {discovery.phase === 'signing_in' && (
            <Button size="sm" variant="ghost" onClick={() => void discovery.start()}>
              {say(text.openAgain)}
            </Button>
          )}
          {suffixes.length > 0 && (
            <Button size="sm" disabled={isBusy} onClick={() => plan({ kind: 'disable' })}>
              {say(text.turnOff)}
            </Button>
          )}
        </SettingLine>
      </div>
      {discovery.phase === 'failed' && (
        <KitNotice role="alert" sentiment="danger" title={say(text.notFound)} />
      )}
      {pending && (
        <PendingChangeNotice
          change={pending}
          refusal={saving.error}
          isSaving={saving.isSaving}
          onConfirm={() => void confirm()}
          onCancel={() => setPending(null)}
        />
      )}
      {suffixes.length > 0 && (
        <KitText as="p" level="label" color="tertiary">
          {memberDeviceCount !== undefined && (
            <>
              {say(text.devices, { count: memberDeviceCount })}
              <br />
            </>
          )}
          {joinPhrasePieces(locale, [
            say(text.devicePrefix, { prefix: DEVICE_PREFIX }),
            say(text.deviceHelp),
          ])}
        </KitText>
      )}
    </>
  );
}

interface PendingChangeNoticeProps {
  change: PendingChange;
  refusal: string | null;
  isSaving: boolean;
  onConfirm(): void;
  onCancel(): void;
}

function PendingChangeNotice({
  change: { edit, name },
  refusal,
  isSaving,
  onConfirm,
  onCancel,
}: PendingChangeNoticeProps) {
  const say = useTranslate();
  const isDisable = edit.kind === 'disable';
  return (
    <KitNotice
      role={refusal || isDisable ? 'alert' : 'status'}
      sentiment={refusal ? 'danger' : isDisable ? 'warning' : 'neutral'}
      title={
        refusal ??
        (isDisable
          ? say(text.disableTitle)
          : say(edit.kind === 'add' ? text.addNote : text.removeNote, { name }))
      }
      body={!refusal && isDisable && say(text.disableText)}
      actions={
        <>
          <Button size="sm" variant="primary" isPending={isSaving} onClick={onConfirm}>
            {say(text.confirm)}
          </Button>
          <Button size="sm" variant="ghost" disabled={isSaving} onClick={onCancel}>
            {say(text.cancel)}
          </Button>
        </>
      }
    />
  );
}
