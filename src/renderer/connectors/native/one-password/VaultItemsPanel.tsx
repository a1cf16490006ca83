import type { OnePasswordItem } from '../../../../contracts/host/onePassword.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ProgressRing } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { LoginLine } from '../LoginLine.tsx';
import { text } from './messages.ts';
import { siteTextOf } from '../siteText.ts';

interface VaultItemsPanelProps {
  account: { vaultName: string; connectionId: string };
  items: ReadState<readonly OnePasswordItem[]>;
  isSyncing: boolean;
}

/** The logins that Bots may ask for. */
export function VaultItemsPanel({ account: { vaultName }, items, isSyncing }: VaultItemsPanelProps) {
  const say = useTranslate();
  const known = shownValue(items);
  return (
    <div
      role="group"
      aria-label={say(text.itemsIn, { 0: vaultName })}
      aria-busy={isSyncing || undefined}
      className="tamb-settings-section__card"
    >
      {known?.map((item) => (
        <VaultItemLine key={item.credentialId} item={item} />
      ))}
      {known?.length === 0 && (
        <div className="tamb-setting-card">
          <KitText color="secondary">{say(text.nothingShared, { vaultName })}</KitText>
        </div>
      )}
      {!known && items.status === 'loading' && (
        <div className="tamb-setting-card" role="status">
          <ProgressRing size={14} indeterminate />
          <KitText color="secondary">{say(text.loadingItems)}</KitText>
        </div>
      )}
    </div>
  );
}

const VaultItemLine = ({ item: { title, category, sites } }: { item: OnePasswordItem }) => (
  <LoginLine
    title={title}
    detail={
      <KitText level="label" color="tertiary" truncate dir="auto">
        {[category, ...sites.slice(0, 1).map(siteTextOf)].join(' · ')}
      </KitText>
    }
  />
);
