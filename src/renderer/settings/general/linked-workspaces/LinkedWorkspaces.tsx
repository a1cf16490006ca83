import { useEffect, useState } from 'react';
import type { SlackLinkedWorkspace } from '../../../../contracts/host/methods/connectors.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useSlackWorkspaceActions } from '../../../client/integrations/useSlackWorkspaceActions.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { ConnectorPlatformGlyph } from '../../../connectors/card/ConnectorPlatformGlyph.tsx';
import { confirmDialog } from '../../../platform/app-kit/dialog/ask.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { LinkRow } from './LinkRow.tsx';
import { type LinkState, linkStateOf } from './linkState.ts';
import { linkedOnText, unlinkWarningText } from './linkTexts.ts';
import { text } from './messages.ts';
import './linkedWorkspaces.css';
import { TeamsAccount } from './TeamsAccount.tsx';

const slackRead = { name: 'slack-workspaces', copy: text.slackUnread };

/** The user's own accounts in Slack and Microsoft Teams, by which Bots know them there. */
export function LinkedWorkspacesSection() {
  const { listenerIntegrations, accountSlot } = useClient();
  const { slackWorkspaces } = listenerIntegrations;
  useEffect(() => void slackWorkspaces.load(), [slackWorkspaces]);
  const canStartLink = useStore(accountSlot) !== null;
  const read = useStoreRead(slackRead, slackWorkspaces.snapshots, () => void slackWorkspaces.refresh());
  return (
    <SettingsSection anchorId="linked-workspaces">
      {read.row({
        value: ({ workspaces: links, teamEnablement }) => (
          <SlackLinks state={linkStateOf({ links, teamEnablement }, canStartLink)} />
        ),
      })}
      <TeamsAccount canStartLink={canStartLink} />
    </SettingsSection>
  );
}

function SlackLinks({ state }: { state: LinkState<SlackLinkedWorkspace> }) {
  const say = useTranslate();
  const { listenerIntegrations, desktopWindow } = useClient();
  const linking = useAction(listenerIntegrations.linkSlackWorkspace);
  const isLinked = state.kind === 'linked';
  const count = isLinked ? state.links.length : 0;
  /** How many workspaces were linked when the browser was opened for another one. */
  const [countBefore, setCountBefore] = useState<number | null>(null);
  const link = async () => setCountBefore((await linking.attempt()) ? count : null);
  // The user may have refused in the browser, or linked the same workspace again. Neither changes the list.
  useEffect(() => desktopWindow.subscribeWindowFocus(() => setCountBefore(null)), [desktopWindow]);
  return (
    <>
      {isLinked &&
        state.links.map((each) => <Workspace key={each.slackTeamId} link={each} all={state.links} />)}
      <LinkRow
        state={state}
        label={isLinked ? say(text.linkAnother) : say(text.slack)}
        detail={countBefore === count && say(text.waiting)}
        emptyDetail={say(text.slackDetail)}
        failure={linking.failure !== null && say(text.notOpened)}
      >
        <Button isPending={linking.isPending} onClick={() => void link()}>
          {say(text.link)}
        </Button>
      </LinkRow>
    </>
  );
}

function Workspace({ link, all }: { link: SlackLinkedWorkspace; all: readonly SlackLinkedWorkspace[] }) {
  const texts = useTexts();
  const { say } = texts;
  const { unlink, reconnect, isPending } = useSlackWorkspaceActions();
  // A failed unlink shows in the dialog that asked about it.
  const reconnecting = useAction(reconnect);
  const { slackTeamId, displayName: name, status } = link;
  const askToUnlink = () =>
    confirmDialog({
      title: say(text.unlinkTitle, { name }),
      description: unlinkWarningText(say, link, all),
      confirmLabel: say(text.unlinkSlack),
      pendingLabel: say(text.unlinking),
      destructive: true,
      perform: () =>
        unlink(slackTeamId).then(
          () => null,
          () => say(text.notUnlinked),
        ),
    });
  return (
    <SettingLine
      label={
        <span className="tamb-linked-workspace">
          <ConnectorPlatformGlyph platform="slack" size={16} />
          <bdi>{name}</bdi>
        </span>
      }
      description={linkedOnText(texts, link)}
      failure={reconnecting.failure !== null && say(text.notOpened)}
    >
      {status === 'needs_reconnect' && (
        <Button isPending={isPending} onClick={() => reconnecting.dispatch(slackTeamId)}>
          {say(text.reconnect)}
        </Button>
      )}
      <Button
        variant="ghost"
        aria-label={say(text.unlinkNamed, { name })}
        disabled={isPending}
        onClick={() => reportOutcome('slack-unlink', askToUnlink())}
      >
        {say(text.unlink)}
      </Button>
    </SettingLine>
  );
}
