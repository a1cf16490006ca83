import { type ReactNode, useEffect, useState } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { useMessagesPermissionGrants } from '../../client/integrations/useMessagesAccess.ts';
import { useClient } from '../../client/useClient.tsx';
import { useHelperGrantStates } from '../../computer/permissions/helperGrants.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { PluginsGrid } from '../marketplace/grid/PluginsGroup.tsx';
import { PluginsRow } from '../marketplace/browse/PluginsRow.tsx';
import { ConnectButton } from '../plugin-detail/signIn.tsx';
import { useDeviceToolRowControl } from './deviceToolRow.tsx';
import { type AppleDataApp, MAC_APP_ICONS, type MacAppKey, macAppTexts } from './macApps.ts';
import { text } from './messages.ts';
import { messagesConnectionOf } from './messagesConnection.ts';
import { MessagesWait } from './MessagesWait.tsx';
import { LoadingControl, MacStatusPill, RetryControl } from './pieces.tsx';
import { useMessagesState } from './useMessagesState.ts';
import { useVisibleMacApps } from './visibleApps.ts';

export interface MacAppRowsProps {
  apps: readonly MacAppKey[];
  /** Stands at the end of a row that needs nothing more. */
  connectedBadge: ReactNode;
  /** The id of the heading above. */
  labelledBy: string;
  onOpenApp(app: MacAppKey): void;
}

export const MacAppRows = ({ apps, connectedBadge, labelledBy, onOpenApp }: MacAppRowsProps) => (
  <PluginsGrid labelledBy={labelledBy}>
    {apps.map((app) => (
      <MacAppRow key={app} {...{ app, connectedBadge }} onOpen={() => onOpenApp(app)} />
    ))}
  </PluginsGrid>
);

/** All apps that are offered on this Mac. */
export function MacAppsList(props: Omit<MacAppRowsProps, 'apps'>) {
  return (
    <>
      <MacAppRows {...props} apps={useVisibleMacApps()} />
      <MobileToolsNote />
    </>
  );
}

/** A phone of the user's has tools of its own, which aren't set up here. */
function MobileToolsNote() {
  const say = useTranslate();
  const { machines } = useClient();
  useEffect(() => void machines.load(), [machines]);
  const hasPhone = useStoreSelector(
    machines.snapshots,
    (state) => shownValue(state)?.machines.some(({ kind }) => kind !== 'desktop') ?? false,
  );
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (hasPhone) logExposure('tamb_mobile_local_tools');
  }, [hasPhone, logExposure]);
  const isOn = useFeatureGate('tamb_mobile_local_tools');
  return (
    hasPhone &&
    isOn && (
      <KitText as="p" level="label" color="secondary">
        {say(text.mobileNote)}
      </KitText>
    )
  );
}

interface MacAppRowProps {
  app: MacAppKey;
  connectedBadge: ReactNode;
  onOpen(): void;
}

function MacAppRow({ app, ...row }: MacAppRowProps) {
  switch (app) {
    case 'messages':
      return <MessagesRow {...row} />;
    case 'mail':
      return <MailRow {...row} />;
    case 'obsidian':
      return <ObsidianRow {...row} />;
    default:
      return <DeviceToolRow {...row} app={app} />;
  }
}

type OwnRowProps = Omit<MacAppRowProps, 'app'>;

interface RowFaceProps extends Pick<MacAppRowProps, 'app' | 'onOpen'> {
  control: ReactNode;
  failureNote?: ReactNode;
}

function RowFace({ app, control, failureNote, onOpen }: RowFaceProps) {
  const say = useTranslate();
  const { name, subtitle } = macAppTexts(app);
  return (
    <PluginsRow
      icon={
        <span className="tamb-plugins-row__tile">
          <Icon name={MAC_APP_ICONS[app]} />
        </span>
      }
      name={say(name)}
      subtitle={failureNote ? <span role="alert">{failureNote}</span> : say(subtitle)}
      action={control}
      onOpen={onOpen}
    />
  );
}

function DeviceToolRow({ app, connectedBadge, onOpen }: OwnRowProps & { app: AppleDataApp }) {
  const { control, failureNote } = useDeviceToolRowControl(app, connectedBadge);
  return <RowFace {...{ app, control, failureNote, onOpen }} />;
}

function MailRow({ connectedBadge, onOpen }: OwnRowProps) {
  const grants = useHelperGrantStates();
  const states = grants && Object.values(grants);
  let control: ReactNode;
  if (!states) control = <LoadingControl />;
  else if (states.every((state) => state === 'ready')) control = connectedBadge;
  else if (states.includes('unavailable')) control = <MacStatusPill status="not-available" />;
  else control = <ConnectButton onClick={onOpen} />;
  return <RowFace app="mail" {...{ control, onOpen }} />;
}

function ObsidianRow({ connectedBadge, onOpen }: OwnRowProps) {
  const say = useTranslate();
  const { obsidianVault } = useClient();
  useEffect(() => void obsidianVault.load(), [obsidianVault]);
  const vault = shownValue(useStore(obsidianVault.snapshots));
  const { dispatch, isPending, failure } = useAction(obsidianVault.choose);
  const hasFailed = failure !== null && vault?.path === null;
  let control: ReactNode;
  if (!vault) control = <LoadingControl />;
  else if (vault.path !== null) control = connectedBadge;
  else if (hasFailed) control = <RetryControl onRetry={() => dispatch()} />;
  else control = <ConnectButton isPending={isPending} onClick={() => dispatch()} />;
  return (
    <RowFace app="obsidian" failureNote={hasFailed && say(text.chooseFailed)} {...{ control, onOpen }} />
  );
}

function MessagesRow({ connectedBadge, onOpen }: OwnRowProps) {
  const say = useTranslate();
  const state = useMessagesState();
  const { grants } = useMessagesPermissionGrants();
  const [asked, setAsked] = useState(false);
  const connection = state && messagesConnectionOf(state);
  let control: ReactNode;
  let failureNote: string | undefined;
  if (!connection) control = <MessagesWait />;
  else if (connection.kind === 'connected') control = connectedBadge;
  // What Bots may do with Messages is chosen on its page.
  else if (!('grant' in connection)) control = <ConnectButton onClick={onOpen} />;
  else {
    const { dispatch, isPending, failure } = grants[connection.grant];
    if (asked && failure !== null) failureNote = say(text.grantFailed);
    control = (
      <ConnectButton
        action={connection.kind === 'open-settings' ? 'open-settings' : 'connect'}
        isPending={isPending}
        onClick={() => {
          setAsked(true);
          dispatch();
        }}
      />
    );
  }
  return <RowFace app="messages" {...{ control, failureNote, onOpen }} />;
}
