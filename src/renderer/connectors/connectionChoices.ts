import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import type { TeamTailnet } from '../../contracts/host/tailnets.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { DEFAULT_MCP_ACCOUNT_KEY } from '../../foundation/model/connectors/mcpAccountKey.ts';
import { accountKeyOf } from '../client/integrations/mcp/connectorKeys.ts';
import { isDisplayText, mcpStatusText } from '../client/integrations/mcp/connectorTexts.ts';
import { normalizeMagicDnsSuffix, parseTailnetScopeKey } from '../platform/tailnetScopeKey.ts';
import { text } from './messages.ts';
import { slotIdOf } from './tailnet/useTailnetDefaultSlot.ts';

type Row = McpServerSummary;

/** One of several ways to the same server: a private network of a team, or an account of the user's own. */
export interface ConnectionChoice {
  server: Row;
  name: string | { kind: 'slot'; label: string };
  /** Set when it can't be used at all. Empty where no reason is known. */
  blockedDetail?: string;
  /** Somebody else has to act first. */
  held?: { hold: 'approval'; detail: string };
  statusText?: string;
}

interface NamedServer {
  servers: readonly Row[];
  named: Row | undefined;
  /** The Bot named this very row, and not only its connector. */
  namesOneRow: boolean;
  tailnets: readonly TeamTailnet[];
  /** What the user's own account is called. */
  personalLabel: string;
}

const scopeOf = (row: Row) => parseTailnetScopeKey(slotIdOf(row));
const isTeamTailnet = (row: Row) =>
  scopeOf(row)?.kind === 'company' && accountKeyOf(row) === DEFAULT_MCP_ACCOUNT_KEY;

function tailnetNameOf(row: Row, tailnets: readonly TeamTailnet[]): string {
  const scope = scopeOf(row);
  if (scope?.kind !== 'company') return row.name;
  const team = tailnets.find(({ magicDnsSuffix = '', magicDnsSuffixes = [] }) =>
    [magicDnsSuffix, ...magicDnsSuffixes].some(
      (one) => normalizeMagicDnsSuffix(one) === scope.magicDnsSuffix,
    ),
  );
  return team?.teamName?.trim() || scope.magicDnsSuffix;
}

/** Undefined where there is nothing to choose. */
export function connectionChoicesOf(of: NamedServer): ConnectionChoice[] | undefined {
  const { servers, named, namesOneRow, tailnets, personalLabel } = of;
  if (!named || !scopeOf(named)) return undefined;
  const teams = namesOneRow && isTeamTailnet(named) ? [named] : servers.filter(isTeamTailnet);
  const slots = servers.filter((row) => scopeOf(row)?.kind === 'personal');
  const isOnlyDefault = slots.every((row) => accountKeyOf(row) === DEFAULT_MCP_ACCOUNT_KEY);
  if (teams.length === 0 && slots.length < 2 && isOnlyDefault) return undefined;
  const slotLabel = (row: Row) =>
    accountKeyOf(row) === DEFAULT_MCP_ACCOUNT_KEY ? personalLabel : accountKeyOf(row);
  return [
    ...teams.map((row) => connectionChoiceOf(row, tailnetNameOf(row, tailnets))),
    ...slots.map((row) => connectionChoiceOf(row, { kind: 'slot', label: slotLabel(row) })),
  ];
}

function connectionChoiceOf(server: Row, name: ConnectionChoice['name']): ConnectionChoice {
  const { status, statusDetail } = server;
  const failure = status === 'error' && statusDetail?.kind === 'failed_to_load' ? statusDetail : undefined;
  const detail = failure?.technicalDetail ?? '';
  if (failure?.reason === 'tag_not_permitted') return { server, name, blockedDetail: detail };
  if (!detail) return { server, name };
  return failure?.reason === 'waiting_for_approval' || /\bapprov/i.test(detail)
    ? { server, name, held: { hold: 'approval', detail } }
    : { server, name, statusText: detail };
}

export interface ChoiceLabel {
  label: string;
  /** Why it can't be pressed. `waits`: that may change by itself. */
  held?: { label: string; detail: string; waits: boolean };
  note?: string;
}

interface LabelledChoice {
  choice: ConnectionChoice;
  choices: readonly ConnectionChoice[];
  failureDetail?: string | undefined;
  isConnected: boolean;
}

const labelOf = ({ name }: ConnectionChoice) => (typeof name === 'string' ? name : name.label);

export function connectionChoiceLabel(
  texts: Pick<Texts, 'say'>,
  { choice, choices, failureDetail, isConnected }: LabelledChoice,
): ChoiceLabel {
  const { say } = texts;
  const { blockedDetail, held, statusText } = choice;
  const label = labelOf(choice);
  if (blockedDetail !== undefined) {
    const other = choices.find((one) => one !== choice && one.blockedDetail === undefined && !one.held);
    const blocked = other ? say(text.blockedUseOther, { other: labelOf(other) }) : say(text.blocked);
    return {
      label,
      held: { label: blocked, detail: blockedDetail, waits: false },
      ...(blockedDetail && { note: blockedDetail }),
    };
  }
  if (held) {
    const waiting = mcpStatusText({ kind: 'failed_to_load', reason: 'waiting_for_approval' }, texts);
    const detail = isDisplayText(held.detail) ? held.detail : (waiting ?? held.detail);
    return { label, held: { label: say(text.waitsForApproval), detail, waits: true }, note: detail };
  }
  const note =
    failureDetail ?? statusText ?? (isConnected ? undefined : say(text.choiceNotConnected, { name: label }));
  return { label, ...(note && { note }) };
}
