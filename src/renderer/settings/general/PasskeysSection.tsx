import { useEffect } from 'react';
import type { Passkey } from '../../../contracts/host/methods/passkeys.ts';
import { listenToReturns } from '../../../foundation/page/documentActivity.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { confirmDialog } from '../../platform/app-kit/dialog/ask.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { dateText } from '../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

const passkeysRead = { name: 'passkeys', copy: text.passkeysUnread };

/** What the user's purchases are confirmed with. */
export function PasskeysSection() {
  const say = useTranslate();
  const { passkey: store } = useClient();
  useEffect(() => {
    store.loadPasskeys();
    // The browser page that adds a passkey stays open, even when nothing here waits for it any more.
    return listenToReturns(store.loadPasskeys);
  }, [store]);
  const { status } = useStore(store.passkeys);
  const read = useStoreRead(passkeysRead, store.passkeys, store.refreshPasskeys);
  return (
    <SettingsSection anchorId="passkeys">
      {status === 'empty' ? (
        <PasskeysList passkeys={[]} />
      ) : status === 'unavailable' ? (
        <PasskeysCard summary={say(text.passkeysUnavailable)} canAdd={false} />
      ) : (
        read.row({ value: (all) => <PasskeysList passkeys={all} /> })
      )}
    </SettingsSection>
  );
}

function PasskeysList({ passkeys }: { passkeys: readonly Passkey[] }) {
  const say = useTranslate();
  return (
    <>
      <PasskeysCard summary={passkeys.length === 0 ? say(text.passkeysNone) : undefined} canAdd />
      {passkeys
        .toSorted((one, other) => other.createdAtMs - one.createdAtMs)
        .map((passkey) => (
          <PasskeyRow key={passkey.credentialId} passkey={passkey} />
        ))}
    </>
  );
}

function PasskeysCard({ summary, canAdd }: { summary: string | undefined; canAdd: boolean }) {
  const say = useTranslate();
  const { passkey: store } = useClient();
  return (
    <SettingCard anchorId="passkeys" description={summary}>
      <Button variant="primary" disabled={!canAdd} onClick={store.startEnrollment}>
        {say(text.addPasskey)}
      </Button>
    </SettingCard>
  );
}

function PasskeyRow({ passkey }: { passkey: Passkey }) {
  const { say, locale } = useTexts();
  const { passkey: store } = useClient();
  const { credentialId, name, createdAtMs, lastUsedAtMs } = passkey;
  const dayOf = (atMs: number) => dateText(atMs, 'date', locale);
  const remove = () =>
    confirmDialog({
      title: say(text.removePasskeyTitle),
      description: say(text.removePasskeyDetail, { 0: name }),
      confirmLabel: say(text.remove),
      destructive: true,
      perform: () =>
        store.revoke(credentialId).then(
          () => null,
          () => say(text.passkeyNotRemoved),
        ),
    });
  return (
    <SettingLine
      label={<bdi>{name}</bdi>}
      description={
        lastUsedAtMs === null
          ? say(text.passkeyAdded, { date: dayOf(createdAtMs) })
          : say(text.passkeyUsed, { date: dayOf(createdAtMs), used: dayOf(lastUsedAtMs) })
      }
    >
      <Button
        variant="ghost"
        aria-label={say(text.removePasskey, { name })}
        onClick={() => reportOutcome('passkeys', remove())}
      >
        {say(text.remove)}
      </Button>
    </SettingLine>
  );
}
