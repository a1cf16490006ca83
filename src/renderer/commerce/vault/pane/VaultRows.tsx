import { type ReactNode, use } from 'react';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { nativePluginIdOf } from '../../../../foundation/model/connectors/nativePlugins.ts';
import { ZellLogoMark } from '../../../chat/cards/images/ZellMarks.tsx';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { OpenArea } from '../../../platform/app-kit/rows/openArea.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { CardMark, WalletMark } from '../../payments/marks.tsx';
import {
  type RowSubtitle,
  VAULT_KINDS,
  type VaultKind,
  type VaultRow,
  type Wallet,
} from '../list/listModel.ts';
import { matchSegmentsOf } from '../list/matchSegments.ts';
import { loginHostOf, loginNameOf } from '../logins/loginDisplay.ts';
import { SiteMark } from '../logins/SiteMark.tsx';
import { text } from './messages.ts';

interface VaultRowsProps {
  rows: readonly VaultRow[];
  query: string;
  /** Puts the rows under a heading for each kind. */
  showGroups: boolean;
  kindLabel(kind: VaultKind): string;
  onOpen(credential: VaultCredential): void;
}

export function VaultRows({ rows, showGroups, kindLabel, ...shared }: VaultRowsProps) {
  const list = (some: readonly VaultRow[]) => some.map((row) => <Row key={row.id} row={row} {...shared} />);
  if (!showGroups) return list(rows);
  return VAULT_KINDS.map((kind) => {
    const found = rows.filter((row) => row.kind === kind);
    if (found.length === 0) return null;
    return (
      <div key={kind} role="group" aria-label={kindLabel(kind)} className="tamb-vault-group">
        <KitText as="div" level="label" weight="medium" color="tertiary" aria-hidden>
          {kindLabel(kind)}
        </KitText>
        {list(found)}
      </div>
    );
  });
}

interface RowProps extends Pick<VaultRowsProps, 'query' | 'onOpen'> {
  row: VaultRow;
}

function Row({ row, query, onOpen: onOpenItem }: RowProps) {
  const say = useTranslate();
  const openPlugin = use(ShellActionsContext)?.openCustomize;
  const { credential, wallet, title } = row;
  const managedBy = credential?.managedBy;
  const onOpen =
    (wallet && openPlugin && (() => openPlugin({ kind: 'plugin', id: wallet.pluginId }))) ||
    (credential && !managedBy && (() => onOpenItem(credential))) ||
    undefined;
  return (
    <div className="tamb-vault-row" data-open-area={onOpen && ''}>
      <RowMark row={row} />
      <span className="tamb-vault-row__text">
        <OpenArea onOpen={onOpen} label={labelOf(row, say)}>
          <KitText weight="medium" truncate dir="auto">
            <Marked text={title} query={query} />
          </KitText>
        </OpenArea>
        {row.subtitle && (
          <KitText level="label" color="tertiary" truncate>
            <Subtitle subtitle={row.subtitle} query={query} />
          </KitText>
        )}
      </span>
      {onOpen && <Icon name="chevron-right" size="sm" aria-hidden />}
      {managedBy === 'orvo-bot-email' && openPlugin && (
        <Button
          aria-label={say(text.manageNamed, { name: title })}
          onClick={() => openPlugin({ kind: 'plugin', id: nativePluginIdOf('email') })}
        >
          {say(text.manage)}
        </Button>
      )}
    </div>
  );
}

function labelOf({ kind, title, credential }: VaultRow, say: ReturnType<typeof useTranslate>): string {
  if (!credential) return say(text.manageNamed, { name: title });
  if (credential.card) return say(text.editCard, { title, last4: credential.card.last4 });
  return kind === 'contact'
    ? say(text.editContact, { name: title })
    : say(text.viewLogin, { name: loginNameOf(credential) });
}

function RowMark({ row: { credential, wallet, kind } }: Pick<RowProps, 'row'>): ReactNode {
  if (wallet) return <WalletTile wallet={wallet} />;
  if (credential.managedBy) return <KitTile icon={credential.managedBy === 'unknown' ? 'person' : 'mail'} />;
  if (credential.card)
    return (
      <KitTile>
        <CardMark brand={credential.card.brand} />
      </KitTile>
    );
  return kind === 'contact' ? (
    <KitTile icon="person" />
  ) : (
    <SiteMark host={loginHostOf(credential)} variant="tile" />
  );
}

/** Heights at which each mark fits its tile. */
const WALLET_MARK_PX = { stripe_link: 9, shop_pay: 12 };

export const WalletTile = ({ wallet: { wallet } }: { wallet: Wallet }) => (
  <KitTile>
    {wallet === 'zell_money' ? (
      // The tile replaces the badge, in which the letter would be too small to read.
      <ZellLogoMark sizePx={10} />
    ) : (
      <WalletMark wallet={wallet} heightPx={WALLET_MARK_PX[wallet]} />
    )}
  </KitTile>
);

function Subtitle({ subtitle, query }: { subtitle: RowSubtitle; query: string }) {
  const say = useTranslate();
  const marked = (part: string) => <Marked text={part} query={query} />;
  switch (subtitle.kind) {
    case 'text':
      return marked(subtitle.text);
    case 'note':
      return (
        <>
          {say(text.hint)} {marked(subtitle.text)}
        </>
      );
    case 'card':
      return (
        <>
          {subtitle.extra && <>{marked(subtitle.extra)} · </>}
          {subtitle.brand && <>{marked(subtitle.brand)} </>}
          {'•••• '}
          {marked(subtitle.last4)}
        </>
      );
  }
}

function Marked({ text: whole, query }: { text: string; query: string }) {
  const { locale } = useTexts();
  return matchSegmentsOf(whole, query, locale).map(({ text: part, isMatch }, place) =>
    // The parts of one text have no identity but their place.
    isMatch ? <mark key={place}>{part}</mark> : part,
  );
}
