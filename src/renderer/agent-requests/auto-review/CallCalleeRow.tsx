import { parsePhoneNumberFromString } from 'libphonenumber-js/min';
import type { Callee } from '../../../card-formats/approvalCopy.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';

/** Anything but plain digits stands as it came: formatting would drop what it doesn't understand. */
const numberText = (number: string) =>
  (/^\+\d+$/.test(number) && parsePhoneNumberFromString(number)?.formatInternational()) ||
  visibleLineOf(number);

export const CallCalleeRow = ({ callee }: { callee: Callee }) => (
  <div className="tamb-approval__callee">
    <Icon name={callee.kind === 'person' ? 'person' : 'storefront'} size="md" aria-hidden />
    <p>
      <b>
        <bdi>{visibleLineOf(callee.displayName)}</bdi>
      </b>
      <small>
        <bdi dir="ltr">{numberText(callee.number)}</bdi>
      </small>
    </p>
  </div>
);
