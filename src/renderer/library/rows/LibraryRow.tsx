import type { ReactNode } from 'react';
import { InfoPaneRow, type InfoPaneRowProps } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { formatRelativeTime } from '../../platform/messages/relativeTime.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { describeItem } from '../hover-preview/describePreview.ts';
import { LibraryPreviewCard } from '../hover-preview/LibraryPreviewCard.tsx';
import type { LibraryItem } from '../items.ts';
import { useLibraryScope } from '../libraryContext.ts';
import { LibraryItemMenu, LibraryPinButton } from './LibraryItemMenu.tsx';

export interface LibraryRowProps extends Pick<InfoPaneRowProps, 'lead' | 'meta' | 'accessory' | 'tooltip'> {
  item: LibraryItem;
  name: string;
  /** The items of the row's menu, before the one that pins. */
  actions?: ReactNode;
  /** The items after the one that pins. */
  afterPin?: ReactNode;
  /** Opens the item, if the library itself doesn't. */
  onOpen?(): void;
  isOpenable?: boolean;
}

/** The row that all kinds of library items share. */
export function LibraryRow(props: LibraryRowProps) {
  const { item, name, actions, afterPin, onOpen, isOpenable = true, ...row } = props;
  const texts = useTexts();
  const { agent, nowMs, entering, pinOf, open } = useLibraryScope();
  const { key, timestampMs } = item;
  const pin = pinOf(item);
  const subject = describeItem(texts, item, agent);
  const openInApp = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement) open(item, activeElement);
  };
  return (
    <InfoPaneRow
      {...row}
      title={name}
      tooltip={row.tooltip ?? name}
      {...(timestampMs !== null && { hoverAge: formatRelativeTime(texts, timestampMs, { nowMs }) })}
      paneKey={key}
      isEntering={entering.has(key)}
      {...(isOpenable && { onOpen: onOpen ?? openInApp })}
      {...(subject && {
        preview: {
          label: subject.typeLabel,
          content: () => <LibraryPreviewCard subject={subject} title={name} agent={agent} />,
        },
      })}
      toggle={
        (pin || actions || afterPin) && (
          <span className="tamb-library__tools">
            {pin && <LibraryPinButton itemKey={key} name={name} pin={pin} />}
            <LibraryItemMenu itemKey={key} {...{ name, pin, afterPin }}>
              {actions}
            </LibraryItemMenu>
          </span>
        )
      }
    />
  );
}
