import { useEffect } from 'react';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import type { FinanceAccount, FinanceConnection } from '../../../contracts/host/finance.ts';
import { isKeyOf } from '../../../foundation/validate/records.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { AccountRemoval } from '../plugin-detail/RemoveAccountButton.tsx';
import './finance.css';
import { text } from './messages.ts';

const banksRead = { name: 'banks', copy: text.loadFailed };

/** Each bank with its accounts, and the way to one more. */
export function LinkedBanks({ isBusy }: { isBusy: boolean }) {
  const say = useTranslate();
  const { banks } = useClient();
  useEffect(() => void banks.load(), [banks]);
  const overview = useStoreRead(banksRead, banks.snapshots, banks.refresh);
  const link = useStore(banks.link);
  return (
    <div className="tamb-banks">
      {overview.row({
        value: ({ connections }) => (
          <div className="tamb-settings-section__card">
            {connections.map((bank) => (
              <Bank key={bank.connectionId} bank={bank} isBusy={isBusy || link.status === 'opening'} />
            ))}
            <SettingLine
              description={
                link.status === 'waiting' ? say(text.linking) : connections.length === 0 && say(text.none)
              }
            >
              <Button
                size="sm"
                isPending={link.status === 'opening'}
                disabled={isBusy}
                onClick={() => void banks.startLink()}
              >
                {say(
                  link.status === 'waiting'
                    ? text.openAgain
                    : connections.length === 0
                      ? text.linkFirst
                      : text.linkAnother,
                )}
              </Button>
            </SettingLine>
          </div>
        ),
      })}
      {link.status === 'failed' && (
        <KitNotice role="alert" sentiment="warning" title={link.detail ?? say(text.startFailed)} />
      )}
    </div>
  );
}

const troubles = { needs_sign_in: text.needsSignIn, failed: text.failed };

function Bank({ bank, isBusy }: { bank: FinanceConnection; isBusy: boolean }) {
  const say = useTranslate();
  const { banks } = useClient();
  const toastOnceClosed = useToastOnceClosed();
  const name = bank.institutionName ?? say(text.bank);
  const { run, failure } = useAction(() =>
    banks.unlink(bank.connectionId).catch((error: unknown) => {
      toastOnceClosed(say(text.removeFailed), name);
      throw error;
    }),
  );
  const trouble = isKeyOf(troubles, bank.status) ? say(troubles[bank.status]) : undefined;
  return (
    <div className="tamb-bank">
      <SettingLine
        label={
          <span className="tamb-bank__name">
            <BankLogo bank={bank} />
            <bdi>{name}</bdi>
          </span>
        }
        description={trouble ?? (!bank.hasSynced && say(text.syncing))}
        failure={failure !== null && say(text.removeFailed)}
      >
        {bank.status === 'needs_sign_in' && (
          <Button size="sm" disabled={isBusy} onClick={() => void banks.startLink({ isRepair: true })}>
            {say(text.signInAgain)}
          </Button>
        )}
        <AccountRemoval pluginTitle={name} kind="disconnect" isBusy={isBusy} remove={run} />
      </SettingLine>
      {bank.accounts.length > 0 && (
        <ul>
          {bank.accounts.map((account) => (
            <BankAccount key={account.accountId} account={account} />
          ))}
        </ul>
      )}
    </div>
  );
}

function BankLogo({ bank: { institutionLogo, institutionIconUrl } }: { bank: FinanceConnection }) {
  const src = institutionLogo ? `data:image/png;base64,${institutionLogo}` : institutionIconUrl;
  return src ? <img src={src} alt="" width={16} height={16} /> : <Icon name="building" size={16} />;
}

const classes = {
  cash: { icon: 'landmark', name: text.cash },
  credit: { icon: 'credit-card', name: text.credit },
  loan: { icon: 'receipt', name: text.loan },
  investment: { icon: 'chart-bars', name: text.investment },
} as const;

function BankAccount({ account }: { account: FinanceAccount }) {
  const { say, locale } = useTexts();
  const { name, accountClass, mask, currentBalance, currency } = account;
  const kind = isKeyOf(classes, accountClass) ? classes[accountClass] : classes.cash;
  const detail = [say(kind.name), mask && say(text.masked, { mask })].filter(Boolean).join(' ');
  return (
    <li>
      <Icon name={kind.icon} size={14} />
      <span>
        <KitText dir="auto">{name || say(kind.name)}</KitText>
        <KitText level="label" color="tertiary">
          {detail}
        </KitText>
      </span>
      {currentBalance !== undefined && currency && (
        <KitText numeric>{formatMoneyText({ amount: currentBalance, currency }, locale)}</KitText>
      )}
    </li>
  );
}
