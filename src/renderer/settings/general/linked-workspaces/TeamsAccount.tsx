import { useCallback, useEffect, useState } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { createHostResource } from '../../../client/reads/hostReads.ts';
import { withLostWriteCheck } from '../../../client/reads/withLostWriteCheck.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { confirmDialog } from '../../../platform/app-kit/dialog/ask.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { LinkRow } from './LinkRow.tsx';
import { linkStateOf } from './linkState.ts';
import { text } from './messages.ts';

const teamsRead = { name: 'teams-account', copy: text.teamsUnread };

/** The user's own account in Microsoft Teams. Linking happens in the browser, so it is read again on each return. */
export function TeamsAccount({ canStartLink }: { canStartLink: boolean }) {
  const texts = useTexts();
  const { say, locale } = texts;
  const client = useClient();
  const { desktop, desktopWindow } = client;
  const [status] = useState(() =>
    createHostResource(client, {
      domain: 'teams',
      operation: 'getMicrosoftTeamsAccountLinkStatus',
      read: () => desktop.getMicrosoftTeamsAccountLinkStatus(),
    }),
  );
  useEffect(() => {
    void status.load();
    return desktopWindow.subscribeWindowFocus(() => void status.refresh());
  }, [status, desktopWindow]);

  const [refusal, setRefusal] = useState<string | null>(null);
  const [isWaiting, setIsWaiting] = useState(false);
  const linking = useAction(async () => {
    const account = client.accountScope();
    const accountSlot = client.accountSlot.get();
    if (accountSlot === null) return;
    const start = await desktop.startMicrosoftTeamsAccountLink({ tenantHint: null, accountSlot });
    if (account.aborted) return;
    setRefusal('refused' in start ? start.refused : null);
    if ('refused' in start) return;
    await desktop.openExternal({ url: start.authorizationUrl });
    setIsWaiting(true);
  });
  const askToUnlink = (tenantId: string) =>
    confirmDialog({
      title: say(text.unlinkTitle, { name: say(text.teams) }),
      description: say(text.unlinkTeams),
      confirmLabel: say(text.unlink),
      pendingLabel: say(text.unlinking),
      destructive: true,
      async perform() {
        try {
          await withLostWriteCheck(
            desktop.unlinkMicrosoftTeamsAccount({ tenantId }).then(() => true),
            async () => {
              const { links } = await desktop.getMicrosoftTeamsAccountLinkStatus();
              return links.every((link) => link.tenantId !== tenantId);
            },
            (isUnlinked) => isUnlinked,
            client.accountScope(),
          );
        } catch {
          return say(text.notUnlinked);
        }
        setIsWaiting(false);
        await status.refresh();
        return null;
      },
    });

  const refresh = useCallback(() => void status.refresh(), [status]);
  const read = useStoreRead(teamsRead, status.snapshots, refresh, { reread: refresh });
  return read.row({
    value(known) {
      const state = linkStateOf(known, canStartLink);
      if (state.kind === 'linked')
        return state.links.map(({ tenantId, linkedAtMs }) => (
          <SettingLine
            key={tenantId}
            label={say(text.teams)}
            description={say(text.linked, { linkedOn: dateText(linkedAtMs, 'longDate', locale) })}
          >
            <Button variant="ghost" onClick={() => reportOutcome('teams-unlink', askToUnlink(tenantId))}>
              {say(text.unlink)}
            </Button>
          </SettingLine>
        ));
      return (
        <LinkRow
          state={state}
          label={say(text.teams)}
          detail={isWaiting && say(text.waiting)}
          emptyDetail={say(text.teamsDetail)}
          failure={refusal ?? (linking.failure !== null && say(text.notOpened))}
        >
          <Button isPending={linking.isPending} onClick={() => linking.dispatch()}>
            {say(text.link)}
          </Button>
        </LinkRow>
      );
    },
  });
}
