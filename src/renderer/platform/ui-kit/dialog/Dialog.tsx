import type { CSSProperties, MouseEventHandler, ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { DialogRoot } from './DialogRoot.tsx';
import { DialogContext } from './dialogContext.ts';
import { DialogList, DialogListRow } from './dialogList.tsx';
import { Icon } from '../icon/Icon.tsx';
import '../buttons/IconButton.css';
import '../buttons/buttonAppearance.css';
import { text } from '../messages.ts';
import { pressMark } from '../buttons/pressable.ts';
import { useRequiredContext } from '../state/requiredContext.ts';
import { Text } from '../text/Text.tsx';
import '../styling/tones.css';

export interface DialogCloseProps {
  'aria-label'?: string;
  iconSize?: number;
  rootStyle?: RootStyle;
  onClick?: MouseEventHandler<HTMLButtonElement>;
}

function DialogClose({ 'aria-label': label, iconSize = 12, rootStyle, onClick }: DialogCloseProps) {
  const say = useTranslate();
  const { onOpenChange } = useRequiredContext(DialogContext, 'Dialog.Close', 'Dialog.Root');
  return (
    <button
      type="button"
      {...pressMark}
      {...composeStyle({ rootClass: 'ui-dialog-close ui-icon-button', styles: rootStyle })}
      aria-label={label ?? say(text.close)}
      data-frame="container"
      data-size="md"
      data-rounded="true"
      data-variant="ghost"
      onClick={(event) => {
        onClick?.(event);
        onOpenChange(false);
      }}
    >
      <Icon name="close" variant="outline" size={iconSize} aria-hidden />
    </button>
  );
}

const DialogHeader = ({ children }: { children: ReactNode }) => (
  <header className="ui-dialog-header">{children}</header>
);

interface HeadingProps {
  children: ReactNode;
  rootStyle?: RootStyle;
}

/** Names the dialog. */
function DialogTitle(props: HeadingProps) {
  const { titleId } = useRequiredContext(DialogContext, 'Dialog.Title', 'Dialog.Root');
  return <Text {...props} as="h2" size="lg" weight="semibold" id={titleId} />;
}

function DialogDescription(props: HeadingProps) {
  const { descriptionId } = useRequiredContext(DialogContext, 'Dialog.Description', 'Dialog.Root');
  return <Text as="p" color="secondary" className="ui-dialog-description" {...props} id={descriptionId} />;
}

export interface DialogContentProps {
  children: ReactNode;
  rootStyle?: RootStyle;
  className?: string;
  style?: CSSProperties;
  /** Without it, content with a `maxHeight` scrolls. */
  scrollable?: boolean;
}

function DialogContent({
  children,
  rootStyle,
  className,
  style,
  scrollable = style?.maxHeight !== undefined,
}: DialogContentProps) {
  useRequiredContext(DialogContext, 'Dialog.Content', 'Dialog.Root');
  const classes = ['ui-dialog-content', scrollable && 'ui-dialog-content--scrollable', className];
  return (
    <Text
      as="div"
      color="primary"
      className={classes.filter(Boolean).join(' ')}
      style={style}
      rootStyle={rootStyle}
    >
      {children}
    </Text>
  );
}

const DialogActions = ({ children }: { children: ReactNode }) => (
  <footer className="ui-dialog-actions">{children}</footer>
);

export const Dialog = {
  Root: DialogRoot,
  Header: DialogHeader,
  Title: DialogTitle,
  Description: DialogDescription,
  Close: DialogClose,
  Content: DialogContent,
  Actions: DialogActions,
  List: DialogList,
  ListRow: DialogListRow,
};
