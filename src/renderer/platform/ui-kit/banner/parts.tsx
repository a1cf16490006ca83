import type { ReactNode } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { ControlDefaults } from '../state/controlDefaults.tsx';
import { IconButton } from '../buttons/IconButton.tsx';
import { ControlIcon, type IconLike } from '../icon/ControlIcon.tsx';
import { text } from '../messages.ts';
import { Text } from '../text/Text.tsx';
import { useBanner } from './layout.tsx';
import { useBannerSlot } from './slots.ts';

interface PartProps {
  children: ReactNode;
  /** The name by which callers know this part. */
  part?: string;
}

/** A mark is a picture of its own size; anything else lines up with the first line of text. */
export function BannerLeading(props: PartProps & { mark?: boolean; centered?: boolean }) {
  const { children, part = 'Tray.Banner.Leading', mark = false, centered = false } = props;
  const { component, registerSlot } = useBanner(part);
  useBannerSlot(registerSlot, mark ? 'leading-mark' : 'leading');
  return (
    <div
      className="ui-banner__leading"
      data-component={`${component}-leading`}
      data-mark={mark || undefined}
      data-centered={(mark && centered) || undefined}
    >
      {children}
    </div>
  );
}

export function BannerLeadingIcon({
  icon,
  part = 'Tray.Banner.LeadingIcon',
}: {
  icon: IconLike;
  part?: string;
}) {
  const { size } = useBanner(part);
  return (
    <BannerLeading part={part}>
      <ControlIcon icon={icon} size={size === 'sm' ? 'xs' : 'sm'} />
    </BannerLeading>
  );
}

/** A picture in the place of an icon. */
export function BannerMedia({ children, part = 'Tray.Banner.Media' }: PartProps) {
  const { component, registerSlot } = useBanner(part);
  useBannerSlot(registerSlot, 'media');
  return (
    <div className="ui-banner__media" data-component={`${component}-media`}>
      {children}
    </div>
  );
}

export function BannerContent({ children, part = 'Tray.Banner.Content' }: PartProps) {
  const { component, registerSlot } = useBanner(part);
  useBannerSlot(registerSlot, 'content');
  return (
    <div className="ui-banner__content" data-component={`${component}-content`}>
      {children}
    </div>
  );
}

export function BannerTitle({ children, part = 'Tray.Banner.Title' }: PartProps) {
  const { component, size } = useBanner(part);
  return (
    <Text
      as="div"
      color="primary"
      weight={size === 'md' ? 'semibold' : 'medium'}
      data-component={`${component}-title`}
    >
      {children}
    </Text>
  );
}

export function BannerDescription({ children, part = 'Tray.Banner.Description' }: PartProps) {
  const { component, size, registerSlot } = useBanner(part);
  useBannerSlot(registerSlot, 'description');
  return (
    <Text as="div" color="secondary" size={size} data-component={`${component}-description`}>
      {children}
    </Text>
  );
}

export function BannerActions({ children, part = 'Tray.Banner.Actions' }: PartProps) {
  const { component, size, monochromePrimary } = useBanner(part);
  return (
    <div className="ui-banner__actions" data-component={`${component}-actions`}>
      <ControlDefaults
        buttonRounded
        buttonSize={size}
        buttonPrimaryTone={monochromePrimary ? 'monochrome' : undefined}
      >
        {children}
      </ControlDefaults>
    </div>
  );
}

/** The place of the close button, or of what takes its part. */
export function BannerDismissSlot(props: PartProps & { centered?: boolean }) {
  const { children, part = 'Tray.Banner.Dismiss', centered = false } = props;
  const { component, registerSlot } = useBanner(part);
  useBannerSlot(registerSlot, 'close-button');
  return (
    <div
      className="ui-banner__dismiss"
      data-component={`${component}-dismiss`}
      data-centered={centered || undefined}
    >
      {children}
    </div>
  );
}

export function BannerDismiss(props: { label?: string | undefined; onDismiss: () => void; part?: string }) {
  const { label, onDismiss, part = 'Tray.Banner.Dismiss' } = props;
  const { size } = useBanner(part);
  const say = useTranslate();
  return (
    <BannerDismissSlot part={part}>
      <IconButton
        icon="x"
        size={size === 'sm' ? 'xs' : 'sm'}
        iconSize="xs"
        aria-label={label ?? say(text.dismiss)}
        onClick={onDismiss}
      />
    </BannerDismissSlot>
  );
}
