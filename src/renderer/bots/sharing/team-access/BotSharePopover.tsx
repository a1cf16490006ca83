import { useEffect, useEffectEvent, useState } from 'react';
import type { AgentAccess } from '../../../../contracts/host/botAccess.ts';
import { botShareLinkOf } from '../../../../foundation/model/links/referenceLinks.ts';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { useBotPublishability } from '../../team-bot/useBotPublishability.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import type { AgentRow } from '../../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import type { BotSharing } from '../../../client/sharing/botSharing.ts';
import { shareFailureText } from '../../../client/sharing/shareFailureText.ts';
import { useBotSharing } from '../../../client/sharing/useBotSharing.ts';
import type { BotShareDetails } from '../../../client/sharing/vocabulary.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useCopyStatus } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { useShareInterruption } from '../interruption.ts';
import { SharePicker } from '../picker/SharePicker.tsx';
import { SharePanel, SharePanelStatus, SharePanelTitle } from '../SharePanel.tsx';
import { applyGeneralAccess } from './accessOptions.ts';
import { GeneralAccess } from './GeneralAccess.tsx';
import { MemberList } from './MemberList.tsx';
import { text } from './messages.ts';
import { RoleMenu, useInviteRole } from './RoleMenu.tsx';
import { ShareDisclosure, ShareIntro } from './ShareNotices.tsx';
import {
  SlackDrawer,
  type SlackProps,
  SlackRowButton,
  useSlackSurface,
  WorkspaceRow,
} from './SlackDrawer.tsx';
import { GENERAL_ACCESS_KEY, type ShareEdits, useShareEdits } from './useShareEdits.ts';

const noAccessList = createCell<ReadState<AgentAccess>>({ status: 'empty' });

interface BotSharePopoverProps {
  agent: AgentRow;
  /** In the details panel, the options exclude each other, and "Only you" is one of them. */
  isDetailsPanel: boolean;
}

/** Who can use a Bot. Those who may share it change that here. */
export function BotSharePopover({ agent, isDetailsPanel }: BotSharePopoverProps) {
  const say = useTranslate();
  const { reports } = useClient();
  const { name } = useAgentLabel(agent);
  const sharing = useBotSharing(agent.id);
  const read = shownValue(sharing.details);
  // A first share gives the Bot an access list, which is then read; the rows stay meanwhile.
  const [last, setLast] = useState(read);
  if (read && read !== last) setLast(read);
  const details = read ?? (sharing.details.status === 'loading' ? last : undefined);
  const interruption = useShareInterruption(agent, sharing, details);
  const edits = useShareEdits(agent.id, sharing, interruption);

  const onOpened = useEffectEvent(() => {
    sharing.refresh();
    reports.reportBotShare({ action: 'opened', agentId: agent.id, audience: sharing.audience });
  });
  useEffect(() => onOpened(), []);

  const title = say(details?.canShare === false ? text.whoHasAccess : text.title, { name });
  const running = edits.markers.get(GENERAL_ACCESS_KEY)?.change;
  return (
    <SharePanel isBusy={interruption.isWaiting}>
      {details ? (
        <Sections
          {...{ agent, isDetailsPanel, title, sharing, edits }}
          details={
            running?.kind === 'set-general-access' ? applyGeneralAccess(details, running.access) : details
          }
          isInterrupted={interruption.isOn}
        />
      ) : (
        <>
          <SharePanelTitle>{title}</SharePanelTitle>
          <SharePanelStatus status={sharing.details.status} onRetry={sharing.refresh} />
        </>
      )}
    </SharePanel>
  );
}

interface SectionsProps extends BotSharePopoverProps {
  title: string;
  sharing: BotSharing;
  details: BotShareDetails;
  edits: ShareEdits;
  isInterrupted: boolean;
}

function Sections({ agent, isDetailsPanel, title, sharing, details, edits, isInterrupted }: SectionsProps) {
  const say = useTranslate();
  const showToast = useShowToast();
  const { botAccess, rememberedInviteRole } = useClient();
  const serverId = (details.hasAccessList && agent.visibility === 'team' && agent.serverId) || null;
  const access = shownValue(useStore(serverId ? botAccess.snapshotsFor(serverId) : noAccessList));
  const invite = useInviteRole(rememberedInviteRole, details.roles);
  const slackSurface = useSlackSurface(details.slack);
  const [drawer, setDrawer] = useState<'unopened' | 'open' | 'left'>('unopened');

  const slack: SlackProps | null = details.slack && {
    view: details.slack,
    onChange: (change, candidates) =>
      sharing.changeSlackSharing(change, candidates).then(
        () => true,
        (error: unknown) => {
          showToast({ kind: 'error', text: shareFailureText(say, error) });
          return false;
        },
      ),
  };
  if (slack && slackSurface === 'channels-drawer' && drawer === 'open')
    return <SlackDrawer {...slack} serverId={serverId} onBack={() => setDrawer('left')} />;

  const sections = (
    <>
      {details.hasAccessList && (
        <MemberList {...{ details, edits }} isCrossTierEditable={access?.crossTier?.isEditable === true} />
      )}
      <GeneralAccess {...{ details, edits, isDetailsPanel }} />
      {slack && slackSurface === 'channels-drawer' && (
        <SlackRowButton view={slack.view} takesFocus={drawer === 'left'} onOpen={() => setDrawer('open')} />
      )}
      {slack && slackSurface === 'workspace-row' && (
        <ul className="tamb-share-list">
          <WorkspaceRow {...slack} />
        </ul>
      )}
      <ShareIntro botId={agent.id} sharing={sharing} isShown={details.isIntroShown} />
      {details.canShare && sharing.audience === 'shared' && !isInterrupted && (
        <ShareDisclosure botId={agent.id} />
      )}
      <CopyLinkFooter botId={agent.id} canShare={details.canShare} {...{ sharing, edits }} />
    </>
  );
  return (
    <>
      <SharePanelTitle>{title}</SharePanelTitle>
      {details.canShare && details.canInvite ? (
        <SharePicker
          details={details}
          bot={serverId && access ? { serverId, access, teamId: agent.teamId ?? null } : null}
          roleMenu={
            invite.roles.length > 1 && (
              <RoleMenu
                label={say(text.inviteRole)}
                role={invite.role}
                roles={invite.roles}
                onPick={invite.pick}
              />
            )
          }
          onPick={(item) => {
            invite.remember();
            return edits.add(item, invite.role);
          }}
        >
          {sections}
        </SharePicker>
      ) : (
        <div className="tamb-share-panel__sections">{sections}</div>
      )}
    </>
  );
}

function CopyLinkFooter(props: { botId: string; canShare: boolean; sharing: BotSharing; edits: ShareEdits }) {
  const { botId, canShare, sharing, edits } = props;
  const say = useTranslate();
  const { reports } = useClient();
  const { status, copy } = useCopyStatus();
  const isShared = sharing.audience === 'shared';
  const publishes = !isShared && canShare && sharing.availability.doesCreateLinkPublish;
  const publishability = useBotPublishability({ id: botId }, publishes);
  if (!isShared && !(publishes && publishability === 'publishable')) return null;

  const copyLink = () => {
    void copy(botShareLinkOf(botId));
    reports.reportBotShare({ action: 'link_copied', agentId: botId, audience: sharing.audience });
  };
  const labels = {
    idle: publishes ? text.publishAndCopyLink : text.copyLink,
    copied: text.copied,
    error: text.notCopied,
  };
  return (
    <footer className="tamb-share-panel__footer">
      <Button
        leadingIcon={status === 'copied' ? 'check' : 'link'}
        onClick={() => (publishes ? edits.createLink(copyLink) : copyLink())}
      >
        <span aria-live="polite">{say(labels[status])}</span>
      </Button>
    </footer>
  );
}
