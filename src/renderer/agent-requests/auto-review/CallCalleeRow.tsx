import type { Callee } from '../../../card-formats/approvalCopy.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { phoneText } from '../../platform/app-kit/fields/phoneCountry.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';

const numberText = (number: string) => visibleLineOf(phoneText(number));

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
