import type { McpAuthenticateResult, SuiteOffer } from '../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { type SuiteSelection, suiteKeyOf } from '../../client/integrations/mcp/suiteTracker.ts';
import type { SuiteApp } from '../../client/notices/alertCards.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useConnectorSuiteSignIn } from '../useConnectors.ts';
import { text } from './messages.ts';
import { settleSuitePick, type SignInTarget, type SuitePick } from './settleSuitePick.ts';
import { suiteAppsOf } from './suiteApps.ts';
import { isSuiteOn } from './suiteGates.ts';

type SuiteRequest = NonNullable<ArgsOf<'authenticateMcpServer'>['connectorSuite']>;
type Started = Extract<McpAuthenticateResult, { status: 'started' }>;

interface SuiteSheet {
  tapped: SuiteApp;
  members: readonly SuiteApp[];
  /** Signs in to the picked apps. Undefined when they make no selection. */
  connect(pluginIds: string[]): Promise<Extract<SuitePick, { kind: 'connect' }>['picked']>;
}

/** Asks which apps of a maker one sign-in shall connect. At first, all are picked. */
function useConnectorSuitePicker(): (sheet: SuiteSheet) => Promise<SuitePick> {
  const say = useTranslate();
  const { raise } = useAlert();
  return async ({ tapped, members, connect }) => {
    const picked = new Set(members.map(({ pluginId }) => pluginId));
    let outcome: Extract<SuitePick, { kind: 'connect' }>['picked'];
    let showAnew = () => {};
    const request = () => ({
      kind: 'confirm' as const,
      title: say(text.title),
      // The one that the user started from is always among them.
      confirmLabel: say(text.connect, { count: picked.size + 1 }),
      pendingLabel: say(text.connecting),
      size: 'md' as const,
      // It waits for the service, and may open just as somebody who has gone on by Tab presses Enter.
      initialFocus: 'surface' as const,
      closeOnOutsidePress: false,
      async perform() {
        outcome = await connect([...picked]);
        return null;
      },
    });
    const isConfirmed = await raise({
      ...request(),
      card: {
        kind: 'connector-suite',
        tapped,
        members,
        onToggle(pluginId, isPicked) {
          if (isPicked) picked.add(pluginId);
          else picked.delete(pluginId);
          showAnew();
        },
      },
      watch(replace) {
        showAnew = () => replace(request());
        return () => {
          showAnew = () => {};
        };
      },
    });
    return isConfirmed ? { kind: 'connect', ...(outcome && { picked: outcome }) } : { kind: 'cancelled' };
  };
}

interface SuiteSettlement {
  target: SignInTarget;
  tapped: SuiteApp;
  probe: SuiteRequest | undefined;
  first: McpAuthenticateResult;
  /** Sends the sign-in once more, for all that the user has picked. */
  reprobe(request: SuiteRequest): Promise<McpAuthenticateResult>;
}

/** Offers to connect a maker's other apps with the sign-in to one of them. */
export function useConnectorSuiteConnect() {
  const { mcp, experiments } = useClient();
  const commands = useConnectorSuiteSignIn();
  const pick = useConnectorSuitePicker();

  /** What the first sign-in asks for, if anything. */
  const probeFor = ({ server, accountKey, forceReauth }: SignInTarget): SuiteRequest | undefined => {
    if (forceReauth || server.pluginId === undefined) return undefined;
    const key = suiteKeyOf({ serverId: server.id, accountKey });
    if (mcp.connectorSuite.connectsAloneSnapshots.get().has(key)) return undefined;
    return isSuiteOn(server, experiments) ? { kind: 'capable' } : undefined;
  };

  /** The result that the sign-in goes on with. Null: the user doesn't want to sign in after all. */
  async function settle(settlement: SuiteSettlement): Promise<McpAuthenticateResult | null> {
    const { target, probe, first } = settlement;
    if (probe?.kind !== 'capable' || first.status !== 'started' || !first.suiteOffer) return first;
    const members = suiteAppsOf(
      first.suiteOffer.memberPluginIds.filter((id) => id !== target.server.pluginId),
      shownValue(mcp.catalogSnapshots.get())?.plugins ?? [],
    );
    if (members.length === 0) return first;
    const chosen = await ask(first.suiteOffer, { ...settlement, members });
    if (chosen.kind === 'connect') return settleSuitePick(commands, target, first, chosen.picked);
    await cancel(first);
    return null;
  }
  const cancel = ({ authorizationUrl }: Started) => commands.cancelSignIn(authorizationUrl).catch(() => {});

  async function ask(
    offer: SuiteOffer,
    { target, tapped, members, reprobe }: SuiteSettlement & { members: readonly SuiteApp[] },
  ): Promise<SuitePick> {
    let isOver = false;
    try {
      return await pick({
        tapped,
        members,
        async connect(pluginIds) {
          const selection = selectionOf(offer, target.server.pluginId, pluginIds);
          if (!selection) return undefined;
          // Without an answer, the sign-in to the one connector goes on.
          const result = await reprobe({ kind: 'selection', selection }).catch(() => null);
          // The user has left the sheet, and no page opens for it.
          if (isOver && result?.status === 'started') await cancel(result);
          return result ? { selection, result } : undefined;
        },
      });
    } catch (error) {
      captureError(error, { area: 'connector-suite', level: 'warning' });
      return { kind: 'connect' };
    } finally {
      isOver = true;
    }
  }
  return { probeFor, settle };
}

/** Null when only the app that the user started from is left. */
function selectionOf(
  { suiteId, memberPluginIds }: SuiteOffer,
  tappedId: string | undefined,
  pickedIds: readonly string[],
): SuiteSelection | null {
  if (pickedIds.length === 0) return null;
  const isWanted = (id: string) => id === tappedId || pickedIds.includes(id);
  return { suiteId, memberPluginIds: memberPluginIds.filter(isWanted) };
}
