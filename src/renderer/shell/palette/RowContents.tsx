import { Fragment, memo, type ReactNode, useEffect } from 'react';
import { shortWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { useFaviconAddress, useLinkPreviewRecord } from '../../chat/links/linkPreviewFacts.ts';
import { watchLinkPreviewSettle } from '../../chat/links/reportPreviewWait.ts';
import type { PaletteCommand } from '../../client/paletteCommand.ts';
import { useClient } from '../../client/useClient.tsx';
import { ConnectorIcon } from '../../connectors/card/ConnectorIcon.tsx';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitDevBadge } from '../../platform/app-kit/status/status.tsx';
import { hotkeyText } from '../../platform/input/hotkeyText.ts';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { highlightMatch } from '../../platform/search/textMatch.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { Kbd } from '../../platform/ui-kit/text/Kbd.tsx';
import type { PaletteRow } from './usePaletteEntries.ts';
import {
  type PaletteItem,
  paletteItemDetail,
  paletteItemTimestamp,
  paletteItemTypeLabel,
} from './paletteItem.ts';
import { text } from './messages.ts';
import type { CoverageNote } from './searchCoverage.ts';
import { paletteItemLabel } from './searchFields.ts';

interface RowProps<Row> {
  row: Row;
  query: string;
  isSelected: boolean;
  /** The palette's first frame has the names alone: pictures and details would make it late. */
  isOpening: boolean;
  /** Zero while it shows none. */
  digit: number;
}

/** Keeps the second line's place. */
const NO_BREAK_SPACE = '\u00a0';

/** A row's three columns. */
export const RowContents = memo(function RowContents({
  row,
  ...props
}: RowProps<Exclude<PaletteRow, { kind: 'section' }>>) {
  const say = useTranslate();
  if (row.kind === 'search-failed')
    return <Face tile={<Icon name="refresh" />} name={say(text.searchFailed)} />;
  if (row.kind === 'coverage')
    return <Face tile={<Icon name="history" />} name={say(coverageText(row.note))} />;
  if (props.isOpening)
    return (
      <Face tile={null} name={paletteItemLabel(row)} detail={row.kind === 'agent' ? NO_BREAK_SPACE : ''} />
    );
  return (
    <>
      {row.kind === 'link' ? (
        <LinkFace url={row.link.url} query={props.query} />
      ) : (
        <ItemFace item={row} query={props.query} />
      )}
      <RowEnd row={row} {...props} />
    </>
  );
});

function coverageText(note: CoverageNote) {
  if (note.coverage === 'recent') return note.isMiss ? text.onlyRecentMiss : text.onlyRecent;
  if (note.isSearchingOlder) return text.searchingOlder;
  return note.isMiss ? text.searchOlderAfterMiss : text.searchOlder;
}

const Face = ({ tile, name, detail }: { tile: ReactNode; name: ReactNode; detail?: string }) => (
  <>
    <span className="tamb-palette__tile" aria-hidden>
      {tile}
    </span>
    <span>
      <b>
        <bdi>{name}</bdi>
      </b>
      {detail && (
        <small>
          <bdi>{detail}</bdi>
        </small>
      )}
    </span>
  </>
);

const Highlighted = ({ label, query }: { label: string; query: string }) =>
  highlightMatch(label, query).map((run, index) =>
    run.isMatch ? <mark key={index}>{run.text}</mark> : run.text,
  );

function usePaletteRowDetail(item: PaletteItem): string {
  const texts = useTexts();
  const { roster, experiments } = useClient();
  const hasBotPages = experiments.isGateOn('orvo_bot_team_bot_page');
  return useStoreSelector(roster.snapshots, ({ agentsById }) =>
    paletteItemDetail(texts, item, agentsById, hasBotPages),
  );
}

function ItemFace({ item, query }: { item: Exclude<PaletteItem, { kind: 'link' }>; query: string }) {
  const detail = usePaletteRowDetail(item);
  const name = <Highlighted label={paletteItemLabel(item) ?? ''} query={query} />;
  switch (item.kind) {
    case 'agent':
      return <Face tile={<AgentAvatar agent={item.agent} fillPx={28} />} {...{ name, detail }} />;
    case 'thread':
      return <Face tile={<Icon name="list-todo" />} {...{ name, detail }} />;
    case 'routine':
      return <Face tile={<Icon name="clock" />} {...{ name, detail }} />;
    case 'plugin': {
      const { displayName, iconId, iconUrl } = item.plugin;
      return (
        <Face
          tile={<ConnectorIcon name={displayName} {...{ iconId, iconUrl }} size={28} />}
          {...{ name, detail }}
        />
      );
    }
    case 'page':
      return <Face tile={<FileKindIcon kind={item.page.kind} size={28} />} {...{ name, detail }} />;
    case 'message':
      return <Face tile={<Icon name="chat-bubble" />} {...{ name, detail }} />;
    case 'file':
      return (
        <Face tile={<Icon name={item.file.kind === 'image' ? 'image' : 'file'} />} {...{ name, detail }} />
      );
    case 'command': {
      const { icon, breadcrumb, group } = item.command;
      const tile = <Icon name={icon} />;
      if (breadcrumb?.length) return <Face tile={tile} name={<Breadcrumb {...{ breadcrumb, query }} />} />;
      return (
        <Face {...{ tile, detail }} name={group === 'developer' ? <KitDevBadge>{name}</KitDevBadge> : name} />
      );
    }
  }
}

const Breadcrumb = ({ breadcrumb = [], query }: Pick<PaletteCommand, 'breadcrumb'> & { query: string }) =>
  breadcrumb.map((label, index) => (
    <Fragment key={index}>
      <Highlighted {...{ label, query }} />
      {index < breadcrumb.length - 1 && (
        <>
          <Icon name="chevron-right" size={12} aria-hidden />{' '}
        </>
      )}
    </Fragment>
  ));

function LinkFace({ url, query }: { url: string; query: string }) {
  const client = useClient();
  useEffect(() => {
    const endWatch = watchLinkPreviewSettle(client, url, 'row');
    client.linkMetadata.loadText(url);
    return endWatch;
  }, [client, url]);
  const title = useLinkPreviewRecord(url)?.title?.trim();
  const favicon = useFaviconAddress(url);
  const path = shortWebAddress(url);
  return (
    <Face
      tile={favicon ? <img {...favicon} alt="" width={16} height={16} /> : <Icon name="link" />}
      name={<Highlighted label={title || path} query={query} />}
      detail={title && path}
    />
  );
}

function RowEnd({ row, isSelected, digit }: RowProps<PaletteItem>) {
  const texts = useTexts();
  const { desktop } = useClient();
  const keysOf = (hotkey: string) =>
    hotkeyText(hotkey, desktop.initialEnvironment.platform === 'mac', texts.say);
  const command = row.kind === 'command' ? row.command : null;
  const timeMs = paletteItemTimestamp(row);
  const hotkey = digit > 0 ? `mod+${digit}` : (command?.shortcut?.hotkey ?? (isSelected && 'enter'));
  return (
    <span className="tamb-palette__end">
      {/* For screen readers: the section's name already shows it. */}
      <span className="tamb-palette__type">{paletteItemTypeLabel(texts, row)}</span>
      {command?.isActive && <Icon name="check" aria-label={texts.say(text.current)} />}
      {timeMs !== null && formatRelativeTime(texts, timeMs, { longDateAfterDays: 7 })}
      {hotkey && (
        <span aria-hidden dir="ltr">
          <Kbd shortcut={keysOf(hotkey)} />
        </span>
      )}
      {command?.children && <Icon name="chevron-right" />}
    </span>
  );
}
