import { type ReactNode, type Ref, useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { KitContextMenu } from '../floating/KitMenu.tsx';
import { KitText } from '../text/KitText.tsx';
import './infoPane.css';
import { text } from './messages.ts';
import { type InfoPanePreview, InfoPanePreviewPopup } from './previews.tsx';
import { InfoPaneMenuButton, type MenuAnchor } from './sections.tsx';

interface RowTextProps {
  title: ReactNode;
  meta?: ReactNode;
  /** Shows after the title while the pointer is on the row. */
  hoverAge?: string;
  wrap?: 'none' | 'meta' | 'title-and-meta';
}

interface RowEndProps {
  end?: 'chevron' | 'external' | 'none';
  isExpanded?: boolean;
}

interface RowShellProps {
  isEntering?: boolean;
  isExiting?: boolean;
  isRevealing?: boolean;
  onExitEnd?(): void;
  onHoverChange?(isHovered: boolean): void;
  labelledBy?: string;
  /** Identifies the row after its list was reordered. */
  rowKey?: string;
  ref?: Ref<HTMLLIElement>;
}

export interface InfoPaneRowProps extends RowTextProps, RowEndProps, RowShellProps {
  lead?: ReactNode;
  leadSlot?: 'none';
  /** Lies within the part that can be pressed. Controls go into `trailing` or `toggle`. */
  accessory?: ReactNode;
  trailing?: ReactNode;
  toggle?: ReactNode;
  /** The items of the row's menu. */
  actions?: ReactNode;
  label?: string;
  tooltip?: string;
  preview?: InfoPanePreview;
  /** Key of the view that the row opens. When that closes, the focus comes back to this row. */
  paneKey?: string;
  onOpen?(): void;
  isDisabled?: boolean;
}

export function InfoPaneRow(props: InfoPaneRowProps) {
  const { lead, leadSlot, accessory, trailing, toggle, actions, label, tooltip, preview, paneKey, onOpen } =
    props;
  const { title, meta, hoverAge, wrap = 'none', end, isExpanded } = props;
  const content = (
    <>
      {leadSlot !== 'none' && <InfoPaneRowLead isTopAligned={wrap !== 'none'}>{lead}</InfoPaneRowLead>}
      <InfoPaneRowText {...{ title, meta, hoverAge, wrap }} />
      {accessory}
      <InfoPaneRowEnd {...{ end, isExpanded }} />
    </>
  );
  const face = onOpen ? (
    <button
      type="button"
      className="tamb-info-row__face"
      data-info-row={paneKey}
      aria-label={label}
      aria-expanded={isExpanded}
      title={tooltip}
      disabled={props.isDisabled}
      onClick={onOpen}
    >
      {content}
    </button>
  ) : (
    <div className="tamb-info-row__face" title={tooltip}>
      {content}
    </div>
  );
  return (
    <InfoPaneRowShell {...props}>
      {preview ? <InfoPanePreviewPopup preview={preview}>{face}</InfoPanePreviewPopup> : face}
      {trailing}
      {toggle}
      {actions && <RowMenu title={title}>{actions}</RowMenu>}
    </InfoPaneRowShell>
  );
}

function RowMenu({ title, children }: { title: ReactNode; children: ReactNode }) {
  const say = useTranslate();
  const label = typeof title === 'string' ? say(text.moreActionsFor, { title }) : say(text.moreActions);
  const [anchor, setAnchor] = useState<MenuAnchor | null>(null);
  return (
    <>
      <InfoPaneMenuButton label={label} isExpanded={anchor !== null} onOpen={setAnchor} />
      <KitContextMenu.Root open={anchor} onOpenChange={(isOpen) => isOpen || setAnchor(null)}>
        <KitContextMenu.Content aria-label={label}>{children}</KitContextMenu.Content>
      </KitContextMenu.Root>
    </>
  );
}

const InfoPaneRowShell = ({ ref, ...row }: RowShellProps & { children: ReactNode }) => (
  <li
    ref={ref}
    className="tamb-info-row"
    aria-labelledby={row.labelledBy}
    data-tasks-row={row.rowKey}
    data-entering={row.isEntering || undefined}
    data-exiting={row.isExiting || undefined}
    data-revealing={row.isRevealing || undefined}
    onPointerEnter={() => row.onHoverChange?.(true)}
    onPointerLeave={() => row.onHoverChange?.(false)}
    onAnimationEnd={({ target, currentTarget }) =>
      row.isExiting && target === currentTarget && row.onExitEnd?.()
    }
  >
    {row.children}
  </li>
);

export const InfoPaneRowLead = ({
  isTopAligned,
  children,
}: {
  isTopAligned?: boolean;
  children: ReactNode;
}) => (
  <span className="tamb-info-row__lead" data-top-aligned={isTopAligned || undefined} aria-hidden>
    {children}
  </span>
);

export const InfoPaneRowText = ({ title, meta, hoverAge, wrap = 'none' }: RowTextProps) => (
  <span className="tamb-info-row__text">
    <span className="tamb-info-row__title">
      <KitText level="body1" weight="medium" truncate={wrap !== 'title-and-meta'}>
        <bdi>{title}</bdi>
      </KitText>
      {hoverAge && (
        <KitText level="label" color="tertiary" className="tamb-info-row__age">
          {hoverAge}
        </KitText>
      )}
    </span>
    {meta && (
      <KitText level="label" color="tertiary" truncate={wrap === 'none'}>
        <bdi>{meta}</bdi>
      </KitText>
    )}
  </span>
);

function InfoPaneRowEnd({ end = 'none', isExpanded }: RowEndProps) {
  if (end === 'none') return null;
  const chevron = isExpanded ? 'chevron-down' : 'chevron-right';
  return (
    <span className="tamb-info-row__end">
      <Icon name={end === 'external' ? 'link-external' : chevron} />
    </span>
  );
}
