import { type ReactElement, type ReactNode, useRef, useState } from 'react';
import { Tooltip } from '../../ui-kit/floating/Tooltip.tsx';
import { KitText, type KitTextLevel } from '../text/KitText.tsx';
import './infoPane.css';

export interface PersonOptionProps {
  avatar: ReactNode;
  name: string;
  detail?: string | undefined;
  level?: KitTextLevel;
  isDetailTooltipped?: boolean;
}

export function PersonOption({
  avatar,
  name,
  detail,
  level = 'label',
  isDetailTooltipped,
}: PersonOptionProps) {
  const detailText = (
    <KitText as="bdi" level={level} color="tertiary">
      {detail}
    </KitText>
  );
  return (
    <span className="tamb-person-option">
      <InfoAvatar>{avatar}</InfoAvatar>
      <KitText level={level} truncate>
        <bdi>{name}</bdi>
        {detail && ' '}
        {detail &&
          (isDetailTooltipped ? (
            <TruncationTooltip content={detail}>{detailText}</TruncationTooltip>
          ) : (
            detailText
          ))}
      </KitText>
    </span>
  );
}

const InfoAvatar = ({ children }: { children: ReactNode }) => (
  <span className="tamb-info-row__lead" aria-hidden>
    {children}
  </span>
);

/** Opens only while the text is cut off. */
function TruncationTooltip({ content, children }: { content: string; children: ReactElement }) {
  const [isOpen, setOpen] = useState(false);
  const trigger = useRef<HTMLSpanElement>(null);
  const isCutOff = () => {
    const box =
      trigger.current?.querySelector('[data-truncate]') ?? trigger.current?.closest('[data-truncate]');
    return box != null && box.scrollWidth > box.clientWidth;
  };
  return (
    <Tooltip content={content} open={isOpen} onOpenChange={(wanted) => setOpen(wanted && isCutOff())}>
      <span ref={trigger}>{children}</span>
    </Tooltip>
  );
}
