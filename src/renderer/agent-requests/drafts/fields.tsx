import type { ReactNode } from 'react';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export const FieldGroup = ({ children }: { children: ReactNode }) => (
  <div className="tamb-draft__fields">{children}</div>
);

interface FieldRowProps {
  label: string;
  /** The value is a control, which the label names. */
  isLabel?: boolean;
  href?: string;
  children: ReactNode;
}

export function FieldRow({ label, isLabel, href, children }: FieldRowProps) {
  const openLink = useLinkOpener();
  const content = (
    <>
      <span className="tamb-draft__label">{label}</span>
      <div className="tamb-draft__value">
        {children}
        {href && <Icon name="arrow-right-up" size="xs" aria-hidden />}
      </div>
    </>
  );
  if (isLabel) return <label className="tamb-draft__field">{content}</label>;
  if (!href) return <div className="tamb-draft__field">{content}</div>;
  return (
    <a
      className="tamb-draft__field"
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        event.preventDefault();
        openLink(href);
      }}
    >
      {content}
    </a>
  );
}

/** Follows a value that the service couldn't confirm. */
export function UnconfirmedMark() {
  const warning = useTranslate()(text.unconfirmed);
  return (
    <Tooltip content={warning} openDelay={0} maxWidth={260}>
      <button type="button" className="tamb-draft__unconfirmed" aria-label={warning}>
        <Icon name="exclamation-triangle" size="xs" aria-hidden />
      </button>
    </Tooltip>
  );
}
