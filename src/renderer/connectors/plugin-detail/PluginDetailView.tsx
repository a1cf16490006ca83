import { type ReactNode, useMemo } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { appLinks } from '../../../foundation/deeplink/appLinks.ts';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { FinanceAccounts, isFinanceEntry } from '../finance/FinanceAccounts.tsx';
import { isTailnetEntry, TailnetAccounts } from '../tailnet/TailnetAccounts.tsx';
import { AccountSlots } from './AccountSlots.tsx';
import { PluginFacts } from './PluginFacts.tsx';
import { DetailHero, DetailSection } from './frame.tsx';
import {
  HeaderActionGroup,
  InstallButton,
  InstallModeChip,
  type InstallStep,
  ShareLinkButton,
} from './HeaderActions.tsx';
import { text } from './messages.ts';
import type { PluginDetailViewProps } from './pluginDetailProps.ts';
import { PluginSkills } from './PluginSkills.tsx';
import { ServerInstructions } from './ServerInstructions.tsx';
import { ServerTools } from './ServerTools.tsx';

/** The page of one entry of the marketplace, with what the account has of it. */
export function PluginDetailView(props: PluginDetailViewProps) {
  const { entry, installedPlugin, installedServer, pluginServers, accountSlots, onEditSetup, isBusy } = props;
  const say = useTranslate();
  const isInstalled = installedPlugin !== undefined || installedServer !== undefined;
  const headerSlot = isInstalled ? slotForHeader(accountSlots) : undefined;
  const [ownServers, servers] = useMemo(() => {
    const rows =
      pluginServers.length > 0 ? pluginServers : installedServer ? [installedServer] : accountSlots;
    return [oneOfEach(rows), oneOfEach(rows.filter(({ status }) => status === 'connected'))];
  }, [pluginServers, installedServer, accountSlots]);
  return (
    <article className="tamb-plugins-detail">
      <DetailHero
        icon={
          <ConnectorIcon
            name={entry.displayName}
            address={installedServer?.url}
            iconId={entry.iconId}
            iconUrl={entry.iconUrl ?? installedServer?.logoUrl}
            size={64}
          />
        }
        title={entry.displayName}
        description={entry.description}
        actions={<PluginHeaderActions {...props} {...{ isInstalled, headerSlot }} />}
      />
      <div className="tamb-plugins-detail__columns">
        <div>
          <PluginAccounts {...props} {...{ isInstalled, headerSlot }} />
          {onEditSetup && (
            <DetailSection title={say(text.setup)}>
              <div className="tamb-settings-section__card tamb-plugins-detail__setup">
                <SettingLine label={<SetupText {...props} />}>
                  <Button size="sm" disabled={isBusy} onClick={onEditSetup}>
                    {say(text.edit)}
                  </Button>
                </SettingLine>
              </div>
            </DetailSection>
          )}
          {ownServers.map((server) => (
            <DetailSection
              key={server.id}
              title={
                ownServers.length === 1
                  ? say(text.instructions)
                  : say(text.instructionsOf, { name: server.name })
              }
            >
              <ServerInstructions server={server} />
            </DetailSection>
          ))}
          {servers.map((server) => (
            <DetailSection
              key={server.id}
              title={servers.length === 1 ? say(text.tools) : say(text.toolsOf, { name: server.name })}
            >
              <ServerTools server={server} />
            </DetailSection>
          ))}
          <PluginSkills skills={entry.skills} />
        </div>
        <PluginFacts {...props} />
      </div>
    </article>
  );
}

type PartProps = PluginDetailViewProps & { isInstalled: boolean; headerSlot: McpServerSummary | undefined };

/** A single account that only has to sign in does so from the page's head. */
const slotForHeader = ([slot, ...others]: readonly McpServerSummary[]) =>
  slot?.status === 'needsAuth' &&
  slot.statusDetail?.kind !== 'sign_in_pending' &&
  !slot.mivrenScmProvider &&
  others.length === 0
    ? slot
    : undefined;

/** Why the user can't add it at all. */
function addBlockOf({ teamAdminInstallBlocked, accountUnavailable }: CatalogEntry) {
  if (teamAdminInstallBlocked) return text.adminBlocked;
  return accountUnavailable ? text.accountUnavailable : undefined;
}

/** All accounts of a server have the same tools and instructions. */
function oneOfEach(rows: readonly McpServerSummary[]): McpServerSummary[] {
  const byId = new Map<string, McpServerSummary>();
  for (const row of rows) if (!byId.has(row.id)) byId.set(row.id, row);
  return [...byId.values()];
}

function PluginHeaderActions({
  entry,
  installedPlugin,
  installedServer,
  installMode,
  activity,
  intent,
  isBusy,
  isChecking = false,
  isUninstallPending,
  isInstalled,
  headerSlot,
  accountActions,
  onAdd,
  onUninstall,
  onUninstallPlugin,
  onUnpublish,
}: PartProps) {
  const say = useTranslate();
  const { desktop } = useClient();
  const isBuiltin = entry.builtinServerIdentifier !== undefined;
  const isRequired = installedPlugin?.installMode === 'team-required' || installedServer?.isRequired === true;
  const step: InstallStep =
    activity === 'adding'
      ? 'adding'
      : activity === 'removing' || isUninstallPending
        ? 'removing'
        : isInstalled
          ? 'remove'
          : 'add';
  const addBlock = addBlockOf(entry);
  const removeBlock = isRequired ? say(text.requiredByTeam) : undefined;
  const remove = installedPlugin ? onUninstallPlugin : onUninstall;
  const wantsFocus = intent === 'connect';
  return (
    <>
      {!installedPlugin && <InstallModeChip mode={installMode} />}
      {onUnpublish && (
        <Button size="lg" disabled={isBusy} onClick={onUnpublish}>
          {say(text.unpublish)}
        </Button>
      )}
      {isBuiltin && (
        <Button
          size="lg"
          onClick={() =>
            void desktop.openExternal({
              url: new URL('/dashboard/integrations', outsideAddresses.website).href,
            })
          }
        >
          {say(text.configure)}
        </Button>
      )}
      {entry.pluginName !== undefined && /^\d+$/.test(entry.id) && (
        <ShareLinkButton url={appLinks.buildUrl('plugin-add', { id: entry.id })} />
      )}
      {!isBuiltin && (
        <HeaderActionGroup
          removeAction={
            <InstallButton
              // The focus moves on to the title: one more Enter would remove what was just added.
              key={`${isInstalled}`}
              step={step}
              isChecking={isChecking && !isInstalled}
              isDisabled={isBusy}
              blockedReason={isInstalled ? removeBlock : addBlock && say(addBlock)}
              autoFocus={wantsFocus && !isInstalled}
              onPress={isInstalled ? remove : onAdd}
            />
          }
          connectSlot={headerSlot}
          removeMenuItem={
            headerSlot && { label: say(text.remove), blockedReason: removeBlock, onRemove: remove }
          }
          isBusy={isBusy}
          autoFocus={wantsFocus}
          onSignIn={(account) => void accountActions.signIn(account)}
        />
      )}
    </>
  );
}

function PluginAccounts({
  entry,
  accountSlots: slots,
  accountActions,
  isBusy,
  isChecking,
  isInstalled,
  headerSlot,
}: PartProps) {
  const say = useTranslate();
  const common = { pluginTitle: entry.displayName, slots, accountActions, isBusy, headerSlot };
  let content: ReactNode;
  if (isInstalled && isTailnetEntry(entry)) content = <TailnetAccounts {...common} />;
  else if (isInstalled && isFinanceEntry(entry)) content = <FinanceAccounts {...common} />;
  else if (slots.length > 0) content = <AccountSlots {...common} />;
  else if (entry.connectors.length === 0 || isChecking) return null;
  else {
    const addBlock = addBlockOf(entry);
    content = (
      <KitText as="p" role="status" color="secondary">
        {isInstalled
          ? say(text.noSignIn)
          : addBlock
            ? say(addBlock)
            : say(text.addFirst, { name: entry.displayName })}
      </KitText>
    );
  }
  return <DetailSection title={say(text.accounts)}>{content}</DetailSection>;
}

function SetupText({ entry, installedPlugin }: Pick<PluginDetailViewProps, 'entry' | 'installedPlugin'>) {
  const say = useTranslate();
  const keys = new Set(installedPlugin?.configuredVariableKeys);
  const fields = entry.fields ?? [];
  return (
    <>
      {say(text.setupText)}
      <KitText as="p" level="label" color="tertiary">
        {say(text.setupCount, {
          filled: fields.filter(({ key }) => keys.has(key)).length,
          total: fields.length,
        })}
      </KitText>
    </>
  );
}
