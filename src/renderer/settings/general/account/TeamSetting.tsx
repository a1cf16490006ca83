import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useWorkingTeamId } from '../../../client/team/useTeams.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitSelect } from '../../../platform/app-kit/fields/KitSelect.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useSettingText } from '../../../settings-rows/anchors.ts';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { text } from './messages.ts';
import { TeamSwitchFailureText } from './TeamSwitchFailureText.tsx';

const teamsRead = { name: 'team-memberships', copy: text.teamsUnread };

/** Shows nothing for a user who is in no team. */
export function TeamSetting() {
  const say = useTranslate();
  const { desktop, teamMemberships } = useClient();
  const { title } = useSettingText('team');
  const workingId = useWorkingTeamId();
  const switching = useAction((teamId: number) => desktop.selectMivrenTeam({ teamId }));
  const read = useStoreRead(teamsRead, teamMemberships.snapshots, () => void teamMemberships.refresh());
  if (shownValue(useStore(teamMemberships.snapshots))?.length === 0) return null;

  const [shownId] = switching.pendingArgs ?? [workingId];
  return (
    <SettingCard
      anchorId="team"
      failure={switching.failure !== null && <TeamSwitchFailureText failure={switching.failure} />}
    >
      {read.inline({
        value: (teams) => (
          <KitSelect
            ariaLabel={title}
            placeholder={say(text.noTeam)}
            value={shownId}
            options={teams.map(({ id, name }) => ({ value: id, label: name }))}
            onValueChange={(teamId) => teamId !== null && teamId !== shownId && switching.dispatch(teamId)}
          />
        ),
      })}
    </SettingCard>
  );
}
