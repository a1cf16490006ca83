import { useCopiedFlag } from '../../clipboard/useCopyStatus.ts';
import type { IconName } from '../../ui-kit/icon/namedIcons.ts';
import { IconButton, type IconButtonProps } from '../../ui-kit/buttons/IconButton.tsx';
import './copyButtons.css';

export interface CopyLinkButtonProps {
  url: string;
  label: string;
  variant?: IconButtonProps['variant'];
}

export const CopyLinkButton = ({ url, ...props }: CopyLinkButtonProps) => (
  <CopyButton {...props} value={url} icon="link" />
);

export const CopyTextButton = (props: { text: string; label: string }) => (
  <CopyButton label={props.label} value={props.text} icon="copy" />
);

interface CopyButtonProps extends Omit<CopyLinkButtonProps, 'url'> {
  value: string;
  icon: IconName;
}

function CopyButton({ value, icon, label, variant = 'ghost' }: CopyButtonProps) {
  const [isCopied, copy] = useCopiedFlag();
  return (
    <IconButton
      className="tamb-kit-row-action"
      size="xs"
      iconCapTrim
      variant={variant}
      icon={isCopied ? 'check' : icon}
      aria-label={label}
      title={label}
      onClick={() => void copy(value)}
    />
  );
}
