import { useMemo } from 'react';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import type { ShareAlertAudience, ShareResourcesCard } from '../../../client/notices/alertCards.ts';
import { useClient } from '../../../client/useClient.tsx';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { FileKindIcon } from '../../../platform/app-kit/icons/FileKindIcon.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { AvatarFrame, IconAvatar, ItemAvatar } from '../picker/shareAvatars.tsx';
import { ShareSectionLabel } from '../ShareRow.tsx';
import {
  RESOURCE_KINDS,
  type ResourceKind,
  type ResourceList,
  type ResourceRow,
  resourceListsOf,
} from './botResources.ts';
import { text } from './messages.ts';
import { rowsWithDepartures, useResourceDepartures } from './resourceDepartures.ts';
import './sharedResources.css';

const kindIcons = { skills: 'book', credentials: 'key', logins: 'vault', connectors: 'plug' } as const;

export const AudienceAvatar = ({ audience, size }: { audience: ShareAlertAudience; size: number }) =>
  audience.kind === 'team' ? (
    <IconAvatar icon="people-3" src={audience.iconSrc} size={size} />
  ) : (
    <ItemAvatar item={audience} size={size} />
  );

/** What others get with the Bot. Files and skills can be taken out first. */
export function SharedResources({ card, isBusy }: { card: ShareResourcesCard; isBusy: boolean }) {
  const say = useTranslate();
  const client = useClient();
  const lists = useMemo(() => resourceListsOf(client, card.bot), [client, card.bot]);
  const leaving = useResourceDepartures(lists, card.onMakePrivate);
  // The store of the skills holds files too, so a change there concerns two sections.
  useStore(lists.skills.snapshots);
  return (
    <div className="tamb-shared-resources">
      {RESOURCE_KINDS.map((kind) => (
        <ResourceSection key={kind} list={lists[kind]} {...{ kind, leaving, isBusy }} />
      ))}
      <KitText as="p" level="body2" color="tertiary" className="tamb-shared-resources__nothing">
        {say(text.nothingCarried)}
      </KitText>
    </div>
  );
}

interface ResourceSectionProps {
  kind: ResourceKind;
  list: ResourceList;
  leaving: ReturnType<typeof useResourceDepartures>;
  isBusy: boolean;
}

function ResourceSection({ kind, list, leaving, isBusy }: ResourceSectionProps) {
  const say = useTranslate();
  const { status } = useStore(list.snapshots);
  const hasFailed = status === 'failed' || status === 'unavailable';
  const departures = leaving.departures.filter((departure) => departure.kind === kind);
  const rows = rowsWithDepartures(list.rows(), departures);
  if (rows.length === 0 && !hasFailed) return null;
  return (
    <section>
      <ShareSectionLabel>{say(text[kind])}</ShareSectionLabel>
      {hasFailed && (
        <KitText as="p" level="label" color="yellow">
          {say(text.unread)}
        </KitText>
      )}
      <ul className="tamb-share-list">
        {rows.map(({ row, isLeaving }, index) => (
          <li
            key={row.key}
            className="tamb-share-row"
            data-leaving={isLeaving || undefined}
            onAnimationEnd={() => isLeaving && leaving.endExit(kind, row.key)}
          >
            <ResourceFace kind={kind} row={row} />
            {list.makePrivate && (
              <MoreActions
                title={row.title}
                isDisabled={isBusy || leaving.isPending}
                onMakePrivate={() => leaving.makePrivate(kind, row, index)}
              />
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}

function ResourceFace({ kind, row: { title, meta } }: { kind: ResourceKind; row: ResourceRow }) {
  const fileKind = fileKindOf(title);
  return (
    <>
      {kind === 'files' ? (
        <AvatarFrame>
          <FileKindIcon kind={fileKind === 'unknown' ? 'generic' : fileKind} size={16} />
        </AvatarFrame>
      ) : (
        <IconAvatar icon={kindIcons[kind]} />
      )}
      <span className="tamb-share-row__words" title={title}>
        <KitText level="body2" truncate>
          <bdi>{title}</bdi>
        </KitText>
        {meta && (
          <KitText level="label" color="tertiary" truncate>
            <bdi>{meta}</bdi>
          </KitText>
        )}
      </span>
    </>
  );
}

function MoreActions(props: { title: string; isDisabled: boolean; onMakePrivate(): void }) {
  const { title, isDisabled, onMakePrivate } = props;
  const say = useTranslate();
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <IconButton
          icon="dots-3-horizontal"
          size="sm"
          rounded
          variant="ghost"
          title={say(text.moreActions)}
          aria-label={say(text.moreActionsFor, { title })}
          disabled={isDisabled}
        />
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" minWidth={160} aria-label={say(text.moreActions)}>
        <KitMenu.Item leading={<Icon name="lock" />} onSelect={onMakePrivate}>
          {say(text.makePrivate)}
        </KitMenu.Item>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
