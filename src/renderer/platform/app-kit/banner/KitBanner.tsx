import type { CSSProperties } from 'react';
import { KitText } from '../text/KitText.tsx';
import { BannerFrame, KitBannerButton } from './BannerFrame.tsx';
import type { KitBannerAction, KitBannerModel } from './bannerModel.ts';

export interface KitBannerProps<Intent> {
  banner: KitBannerModel<Intent>;
  onDismiss?: () => void;
  /** Gets the intent of the pressed button. */
  onIntent?: (intent: Intent) => void;
  className?: string;
  titleClassName?: string;
  style?: CSSProperties;
  [mark: `data-${string}`]: string | undefined;
}

export function KitBanner<Intent = never>({ banner, onIntent, ...props }: KitBannerProps<Intent>) {
  const { tone, icon, announce, title, body, actions = [], dismiss } = banner;
  const glyph = icon?.kind === 'glyph' ? icon : undefined;
  return (
    <BannerFrame
      {...props}
      sentiment={tone}
      icon={icon === null ? null : glyph?.name}
      iconVariant={glyph?.variant}
      announce={announce}
      title={title}
      body={body}
      dismiss={dismiss}
      actions={actions.length > 0 && actions.map((action, index) => drawAction(action, index, onIntent))}
    />
  );
}

function drawAction<Intent>(
  action: KitBannerAction<Intent>,
  key: number,
  onIntent?: (intent: Intent) => void,
) {
  if (action.kind === 'note') return <Note key={key} text={action.text} />;
  const { emphasis, label, intent, availability, note, noteTone } = action;
  return [
    <KitBannerButton
      key={key}
      kind={emphasis}
      isPending={availability === 'busy'}
      disabled={availability === 'disabled'}
      onClick={() => onIntent?.(intent)}
    >
      {label}
    </KitBannerButton>,
    note && <Note key={`${key} note`} text={note} tone={noteTone} />,
  ];
}

const Note = ({ text, tone }: { text: string; tone?: 'error' | undefined }) => (
  <KitText level="label" color={tone === 'error' ? 'red' : 'tertiary'} role={tone && 'alert'}>
    {text}
  </KitText>
);
