import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { avatarPx } from '../../platform/app-kit/avatar/sizes.ts';
import { PersonOption } from '../../platform/app-kit/info-pane/PersonOption.tsx';
import type { KitTextLevel } from '../../platform/app-kit/text/KitText.tsx';

export interface ListedPerson {
  displayName: string;
  email: string;
  avatarDataUrl?: string | null;
}

export function PersonRow(props: {
  person: ListedPerson;
  level?: KitTextLevel;
  isEmailTooltipped?: boolean;
}) {
  const { displayName: name, email, avatarDataUrl } = props.person;
  return (
    <PersonOption
      avatar={<PersonMonogramAvatar person={{ name, email, avatarDataUrl }} sizePx={avatarPx('md')} />}
      name={name}
      detail={email}
      level={props.level}
      isDetailTooltipped={props.isEmailTooltipped}
    />
  );
}
