import { useEffect } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { TeamTailnet } from '../../../contracts/host/tailnets.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { normalizeMagicDnsSuffix, parseTailnetScopeKey } from '../../platform/tailnetScopeKey.ts';
import type { CatalogEntry } from '../catalog/catalogEntry.ts';
import { AccountSlots, type AccountSlotsProps } from '../plugin-detail/AccountSlots.tsx';
import { text } from './messages.ts';
import './tailnet.css';
import { TeamTailnetPanel } from './TeamTailnetPanel.tsx';
import { slotIdOf, useTailnetDefaultSlot } from './useTailnetDefaultSlot.ts';

export const isTailnetEntry = ({ pluginName }: Pick<CatalogEntry, 'pluginName'>): boolean =>
  pluginName === 'tailscale';

const isOfCompany = (slot: McpServerSummary) => parseTailnetScopeKey(slotIdOf(slot))?.kind === 'company';

function belongsTo(slot: McpServerSummary, { magicDnsSuffix = '', magicDnsSuffixes = [] }: TeamTailnet) {
  const scope = parseTailnetScopeKey(slotIdOf(slot));
  return (
    scope?.kind === 'company' &&
    [magicDnsSuffix, ...magicDnsSuffixes].some((one) => normalizeMagicDnsSuffix(one) === scope.magicDnsSuffix)
  );
}

/** The tailnets of the user's teams, then their own. */
export function TailnetAccounts(props: AccountSlotsProps) {
  const say = useTranslate();
  const { teamTailnets, mcp } = useClient();
  useEffect(() => void teamTailnets.load(), [teamTailnets]);
  const teams = useStoreSelector(teamTailnets.snapshots, (state) =>
    // A user who is in no team has none to wait for.
    shownValue(state)?.teams.filter(({ available, enabled }) => available || enabled),
  );
  const companySlots = useStoreSelector(mcp.serverSnapshots, (state) =>
    shownValue(state)?.servers.filter(isOfCompany),
  );
  const { isDefaultSlot, makeDefault, isPending, hasFailed } = useTailnetDefaultSlot();
  const slots = { ...props, isBusy: props.isBusy || isPending, isDefaultSlot, makeDefault };
  const personal = props.slots.filter((slot) => !isOfCompany(slot));
  return (
    <div className="tamb-tailnets">
      {teams &&
        companySlots &&
        teams.map((team, at) => (
          <TeamTailnetView
            key={team.teamId ?? `team-${at}`}
            team={team}
            accounts={{ ...slots, slots: companySlots.filter((slot) => belongsTo(slot, team)) }}
          />
        ))}
      {hasFailed && (
        <KitText as="p" role="alert" color="red">
          {say(text.defaultFailed)}
        </KitText>
      )}
      <AccountSlots {...slots} slots={personal} />
    </div>
  );
}

interface TeamTailnetViewProps {
  team: TeamTailnet;
  /** Holds the rows of this team alone. */
  accounts: AccountSlotsProps;
}

function TeamTailnetView({ team, accounts }: TeamTailnetViewProps) {
  const say = useTranslate();
  const teamName = team.teamName?.trim();
  const heading = (
    <KitText as="h3" level="label" color="tertiary">
      {teamName ? say(text.companyOf, { teamName }) : say(text.company)}
    </KitText>
  );
  const rows = accounts.slots.length > 0 && <AccountSlots {...accounts} />;
  if (team.canManage)
    return (
      <>
        <section>
          {heading}
          <TeamTailnetPanel team={team} />
        </section>
        {rows}
      </>
    );
  if (rows)
    return (
      <section>
        {teamName && heading}
        {rows}
      </section>
    );
  return team.enabled ? null : (
    <section>
      {heading}
      <KitText as="p" color="secondary">
        {say(text.isOff)}
      </KitText>
    </section>
  );
}
