import { useRef, useState } from 'react';
import type { AccountCta } from '../../../contracts/host/usage.ts';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useLinkOpener } from '../links/linkOpener.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

export interface DashboardActionState {
  isPending: boolean;
  notice: { tone: 'info' | 'error'; text: string } | null;
}

export interface DashboardActionInvoker {
  /** Follows an offer. Does nothing while the same one is being followed: it may cost money. */
  click(key: string, cta: Pick<AccountCta, 'action'>, onSuccess?: () => void): void;
  stateOf(key: string): DashboardActionState;
}

const idle: DashboardActionState = { isPending: false, notice: null };

/** Follows what the backend offers, on the web or by itself, and keeps what became of each offer. */
export function useDashboardActionInvoker(): DashboardActionInvoker {
  const say = useTranslate();
  const { desktop, accountScope, usageSummary } = useClient();
  const openLink = useLinkOpener();
  const pending = useRef(new Set<string>());
  const [states, setStates] = useState<ReadonlyMap<string, DashboardActionState>>(new Map());
  const show = (key: string, state: DashboardActionState) =>
    setStates((before) => new Map(before).set(key, state));
  const openPage = (url: string) => {
    usageSummary.expectChange();
    openLink(url);
  };

  const invoke = async (
    { action, args, successMessage }: Extract<AccountCta['action'], { kind: 'dashboard-action' }>,
    onSuccess?: () => void,
  ): Promise<DashboardActionState['notice']> => {
    const account = accountScope();
    const answer = await desktop.invokeMivrenDashboardAction({ action, args: { ...args } });
    if (account.aborted) return null;
    if (answer.ok) {
      onSuccess?.();
      void usageSummary.refresh();
      const said = answer.message ?? successMessage;
      return said ? { tone: 'info', text: said } : null;
    }
    if (answer.openUrl === undefined)
      return { tone: 'error', text: answer.message || say(text.actionFailed) };
    openPage(answer.openUrl);
    return answer.message ? { tone: 'info', text: answer.message } : null;
  };

  return {
    stateOf: (key) => states.get(key) ?? idle,
    click(key, { action }, onSuccess) {
      if (action.kind === 'open-url') return openPage(action.url);
      if (pending.current.has(key)) return;
      pending.current.add(key);
      show(key, { isPending: true, notice: null });
      void invoke(action, onSuccess)
        .catch((error: unknown) => {
          captureError(error, { area: 'settings-usage' });
          return { tone: 'error', text: say(text.actionFailed) } as const;
        })
        .then((notice) => {
          pending.current.delete(key);
          show(key, { isPending: false, notice });
        });
    },
  };
}
