import type { BotShareDetails, ShareMember } from '../../../client/sharing/vocabulary.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { nameOfItem } from '../picker/candidates.ts';
import { ItemAvatar, SharePersonAvatar } from '../picker/shareAvatars.tsx';
import { useItemDetail } from '../picker/SharePicker.tsx';
import { ShareRow, ShareSectionLabel, usePersonName } from '../ShareRow.tsx';
import { awaitsPublishing } from './accessOptions.ts';
import { type MemberRow, mergeMemberRows } from './memberRows.ts';
import { text } from './messages.ts';
import { RemoveButton } from './RemoveButton.tsx';
import { RoleMenu, StaticRole } from './RoleMenu.tsx';
import { GENERAL_ACCESS_KEY, type ShareEdits } from './useShareEdits.ts';

interface MemberListProps {
  details: BotShareDetails;
  edits: ShareEdits;
  /** Whether the viewer may change the rows of other teams and of the organization. */
  isCrossTierEditable: boolean;
}

export function MemberList(props: MemberListProps) {
  const { details, edits } = props;
  const say = useTranslate();
  const nameOf = usePersonName();
  const { owner, viewer, viewerRole, members } = details;
  // The viewer may have access through the team, say, and then has no row in the list.
  const hasRoleByGroup =
    viewerRole !== 'owner' &&
    !members.some((member) => member.kind === 'person' && member.person.userId === viewer.userId);
  return (
    <section>
      <ShareSectionLabel>{say(text.peopleWithAccess)}</ShareSectionLabel>
      <ul className="tamb-share-list" aria-label={say(text.peopleWithAccess)}>
        <ShareRow
          avatar={<SharePersonAvatar person={owner} />}
          name={nameOf(owner, details.viewerRole === 'owner')}
          subtitle={owner.email}
        >
          <StaticRole role="owner" />
        </ShareRow>
        {hasRoleByGroup && (
          <ShareRow
            avatar={<SharePersonAvatar person={viewer} />}
            name={nameOf(viewer, true)}
            subtitle={viewer.email}
          >
            <StaticRole role={viewerRole} />
          </ShareRow>
        )}
        {awaitsPublishing(details) && (
          <li>
            <ShareSectionLabel>{say(text.accessOncePublished)}</ShareSectionLabel>
          </li>
        )}
        {mergeMemberRows(details.members, edits.adds).map((row) => (
          <MemberItem key={row.key} row={row} {...props} />
        ))}
      </ul>
    </section>
  );
}

const namelessTexts = {
  group: text.unknownGroup,
  'other-team': text.unknownTeam,
  organization: text.yourOrganization,
};

function MemberItem({ row, details, edits, isCrossTierEditable }: MemberListProps & { row: MemberRow }) {
  const say = useTranslate();
  const personName = usePersonName();
  const { key, member } = row;
  const detail = useItemDetail()(member);
  const name =
    member.kind === 'person'
      ? personName(member.person, member.person.userId === details.viewer.userId)
      : nameOfItem(member) || say(namelessTexts[member.kind]);
  const identity = { avatar: <ItemAvatar item={member} />, name, subtitle: detail, tooltip: detail };

  if (row.kind === 'failed')
    return (
      <ShareRow {...identity} failure={row.reason}>
        <Button
          size="sm"
          aria-label={say(text.retryNamed, { name })}
          onClick={() => void edits.add(member, member.role)}
        >
          {say(text.tryAgain)}
        </Button>
        <RemoveButton
          name={name}
          label={say(text.dismissNamed, { name })}
          onRemove={() => edits.forgetAdd(key)}
        />
      </ShareRow>
    );

  // While the organization is being let in, the list has no entry yet that could be removed.
  const general = edits.markers.get(GENERAL_ACCESS_KEY);
  const isBeingLetIn =
    member.kind === 'organization' &&
    general?.change.kind === 'set-general-access' &&
    general.change.access.kind === 'organization';
  const marker = (isBeingLetIn ? general : edits.markers.get(key))?.kind;
  const isEditable = details.canShare && (isCrossTierEditable || !isCrossTier(member));
  const pending = {
    isPending: row.kind === 'added' && row.isPending,
    label: say(text.adding),
    announcement: say(text.addingNamed, { name }),
  };
  return (
    <ShareRow {...identity} pending={pending}>
      {isEditable ? (
        <>
          <RoleMenu
            label={say(text.roleOf, { name })}
            role={member.role}
            roles={member.kind === 'organization' ? member.roles : details.roles}
            isPending={marker === 'role'}
            onPick={(role) => edits.setRole(member, role)}
          />
          <RemoveButton name={name} isPending={marker === 'access'} onRemove={() => edits.remove(member)} />
        </>
      ) : (
        <StaticRole role={member.role} />
      )}
    </ShareRow>
  );
}

const isCrossTier = ({ kind }: ShareMember) => kind === 'other-team' || kind === 'organization';
