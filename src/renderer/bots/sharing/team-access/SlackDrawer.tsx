import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { SlackChannel } from '../../../../contracts/host/botAccess.ts';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import {
  SLACK_CHANNEL_SHARING_GATE,
  SLACK_WORKSPACE_ACCESS_GATE,
  type SlackShareView,
  type SlackSharingChange,
  slackShareSurfaceOf,
} from '../../../client/sharing/slackSharing.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { KitAddButton } from '../../../platform/app-kit/buttons/KitAddButton.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { ToolIcon } from '../../../platform/brand-icons/ToolIcon.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { IconAvatar, ROW_AVATAR_PX } from '../picker/shareAvatars.tsx';
import { useAccessSearch } from '../picker/useAccessSearch.ts';
import { ShareRow } from '../ShareRow.tsx';
import { text } from './messages.ts';
import { RemoveButton } from './RemoveButton.tsx';

export interface SlackProps {
  view: SlackShareView;
  /** Resolves to whether it was saved. */
  onChange(change: SlackSharingChange, candidates?: readonly SlackChannel[]): Promise<boolean>;
}

export function useSlackSurface(view: SlackShareView | null) {
  const logExposure = useLogGateExposure();
  const { surface, decidingGates } = slackShareSurfaceOf(view, {
    isChannelSharingOn: useFeatureGate(SLACK_CHANNEL_SHARING_GATE),
    isWorkspaceAccessOn: useFeatureGate(SLACK_WORKSPACE_ACCESS_GATE),
  });
  const [logged] = useState(() => new Set<string>());
  useEffect(() => {
    for (const gate of decidingGates.filter((one) => !logged.has(one))) {
      logged.add(gate);
      logExposure(gate);
    }
  });
  return surface;
}

const slackMark = <ToolIcon iconId="slack" name="Slack" size={ROW_AVATAR_PX} />;

export function SlackRowButton(props: { view: SlackShareView; takesFocus: boolean; onOpen(): void }) {
  const { view, takesFocus, onOpen } = props;
  const say = useTranslate();
  const summary = view.isWorkspaceShared
    ? say(text.slackWorkspace, { workspace: view.workspaceName })
    : say(text.slackChannels, { count: view.channels.length });
  return (
    <button
      type="button"
      className="tamb-share-option"
      aria-label={say(text.slackRow, { summary })}
      autoFocus={takesFocus}
      onClick={onOpen}
    >
      {slackMark}
      <span className="tamb-share-row__words">
        <KitText level="body2">{say(text.slack)}</KitText>
        <KitText level="label" color="tertiary" truncate>
          {summary}
        </KitText>
      </span>
      <Icon name="chevron-right" size="sm" color="tertiary" />
    </button>
  );
}

export function WorkspaceRow({ view: { workspaceName, isEditable }, onChange }: SlackProps) {
  const say = useTranslate();
  const alerts = useAlert();
  const unshare = async () => {
    const isWanted = await alerts.raise({
      kind: 'confirm',
      title: say(text.unshareWorkspaceTitle, { workspace: workspaceName }),
      description: say(text.unshareWorkspaceDetail),
      confirmLabel: say(text.unshareWorkspace),
      destructive: true,
    });
    if (isWanted) await onChange({ kind: 'unshare-workspace' });
  };
  return (
    <ShareRow avatar={slackMark} name={workspaceName} subtitle={say(text.workspaceCaption)}>
      {isEditable && (
        <RemoveButton name={workspaceName} onRemove={() => reportOutcome('bot-sharing', unshare())} />
      )}
    </ShareRow>
  );
}

export function SlackDrawer(props: SlackProps & { serverId: string | null; onBack(): void }) {
  const { view, onChange, serverId, onBack } = props;
  const say = useTranslate();
  const { workspaceName: workspace, isEditable, isWorkspaceShared, channels } = view;
  return (
    <>
      <header className="tamb-share-panel__header">
        <IconButton icon="chevron-left" size="sm" aria-label={say(text.back)} autoFocus onClick={onBack} />
        <KitText as="h2" weight="semibold">
          {say(text.slack)}
        </KitText>
        <KitText level="body2" color="tertiary" truncate>
          <bdi>{workspace}</bdi>
        </KitText>
      </header>
      {isEditable && serverId !== null && <ChannelSearch {...{ view, onChange, serverId }} />}
      {isWorkspaceShared || channels.length > 0 ? (
        <ul className="tamb-share-list">
          {isWorkspaceShared && <WorkspaceRow {...{ view, onChange }} />}
          {channels.map((channel, index) => (
            <ChannelRow key={channel.channelId || index} channel={channel}>
              {(name) =>
                isEditable &&
                channel.channelId !== '' && (
                  <RemoveButton
                    name={name}
                    onRemove={() => void onChange({ kind: 'remove-channel', channelId: channel.channelId })}
                  />
                )
              }
            </ChannelRow>
          ))}
        </ul>
      ) : (
        <KitText as="p" level="body2" color="tertiary">
          {say(isEditable ? text.slackEmptyForEditor : text.slackEmpty, { workspace })}
        </KitText>
      )}
    </>
  );
}

function ChannelRow({ channel, children }: { channel: SlackChannel; children(name: string): ReactNode }) {
  const say = useTranslate();
  const name = channel.name ? say(text.channel, { name: channel.name }) : say(text.privateChannel);
  return (
    <ShareRow
      avatar={<IconAvatar icon={channel.isPrivate ? 'lock' : 'chat-bubble'} />}
      name={name}
      subtitle={!channel.botIsMember && say(text.notInChannel)}
    >
      {children(name)}
    </ShareRow>
  );
}

function ChannelSearch({ view, onChange, serverId }: SlackProps & { serverId: string }) {
  const say = useTranslate();
  const [query, setQuery] = useState('');
  const wanted = query.trim().replace(/^#/, '');
  const { pages, paging } = useAccessSearch(wanted ? serverId : null, wanted);
  const found = (pages[0]?.slackChannels ?? []).filter(
    ({ channelId }) => !view.channels.some((shared) => shared.channelId === channelId),
  );
  const field = useRef<HTMLInputElement>(null);
  const add = async ({ channelId }: SlackChannel) => {
    // The button that has the focus is about to go. The text is selected, so that the next name replaces it.
    field.current?.focus();
    field.current?.select();
    if (await onChange({ kind: 'add-channel', channelId }, found))
      setQuery((typed) => (typed === query ? '' : typed));
  };
  const notFound = paging?.status === 'failed' ? text.channelsUnread : text.noChannels;
  return (
    <>
      <div className="tamb-share-field">
        <KitInput
          ref={field}
          aria-label={say(text.addChannel)}
          placeholder={say(text.addChannel)}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
      </div>
      {wanted && found.length > 0 && (
        <ul className="tamb-share-list tamb-share-options" aria-label={say(text.addChannel)}>
          {found.map((channel) => (
            <ChannelRow key={channel.channelId} channel={channel}>
              {(name) => <KitAddButton name={name} onAdd={() => void add(channel)} />}
            </ChannelRow>
          ))}
        </ul>
      )}
      {wanted && found.length === 0 && (
        <KitText as="p" level="body2" color="tertiary" role="status">
          {say(paging?.status === 'loading' ? text.loading : notFound)}
        </KitText>
      )}
    </>
  );
}
