import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import type { Photographed } from '../../avatars/photoSource.ts';
import { avatarPx } from '../../platform/app-kit/avatar/sizes.ts';
import { PersonOption } from '../../platform/app-kit/info-pane/PersonOption.tsx';
import type { KitTextLevel } from '../../platform/app-kit/text/KitText.tsx';

export interface ListedPerson extends Photographed {
  displayName: string;
  email: string;
}

export function PersonRow(props: {
  person: ListedPerson;
  level?: KitTextLevel;
  isEmailTooltipped?: boolean;
}) {
  const { displayName: name, email } = props.person;
  return (
    <PersonOption
      avatar={<PersonMonogramAvatar person={{ ...props.person, name }} sizePx={avatarPx('md')} />}
      name={name}
      detail={email}
      level={props.level}
      isDetailTooltipped={props.isEmailTooltipped}
    />
  );
}
