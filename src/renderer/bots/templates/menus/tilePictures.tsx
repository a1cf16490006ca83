import { shownValue } from '../../../../foundation/resources/readState.ts';
import { AgentPhotoOrMark } from '../../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useWorkingTeamId } from '../../../client/team/useTeams.ts';
import { useClient } from '../../../client/useClient.tsx';
import { AvatarMark } from '../../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../../foundation/model/bots/botLooks.ts';
import { KitImageMark } from '../../../platform/app-kit/avatar/KitAvatar.tsx';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import './menus.css';

const MARK_PX = 20;

export const IconTile = ({ icon, isDanger = false }: { icon: IconName; isDanger?: boolean }) => (
  <span className="tamb-share-tile" data-danger={isDanger || undefined}>
    <Icon name={icon} />
  </span>
);

export const BotCopyPicture = ({ agent }: { agent: AgentRow }) => (
  <span className="tamb-share-tile" data-stacked="">
    <AvatarMark
      avatarKey={agent.id}
      shape={avatarShapeOf(agent)}
      color={avatarColorOf(agent)}
      fillPx={MARK_PX}
    />
    <AgentPhotoOrMark agent={agent} sizePx={MARK_PX} />
  </span>
);

export function TeamPicture({ agent }: { agent: AgentRow }) {
  const teamId = useWorkingTeamId();
  const teams = shownValue(useStore(useClient().teamMemberships.snapshots));
  const iconUrl = teams?.find(({ id }) => id === teamId)?.iconUrl;
  const id = `${teamId}:${agent.id}`;
  return (
    <span className="tamb-share-tile" data-stacked="">
      <AvatarMark
        avatarKey={id}
        shape={avatarShapeOf({ id })}
        color={avatarColorOf(agent)}
        fillPx={MARK_PX}
      />
      {iconUrl && <KitImageMark src={iconUrl} sizePx={MARK_PX} />}
      <AgentPhotoOrMark agent={agent} sizePx={MARK_PX} />
    </span>
  );
}
