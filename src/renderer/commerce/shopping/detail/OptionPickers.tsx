import { useId, useState } from 'react';
import type { Product, ProductOption } from '../../../../card-formats/shopping/product.ts';
import { CardPicture } from '../../../chat/cards/kit/CardPicture.tsx';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { foldOptionValues, type OptionValueEntry } from './optionFolding.ts';
import './optionPickers.css';
import { text } from './messages.ts';

export interface OptionPickersProps {
  product: Product;
  selection: SelectedOptions;
  onSelect(name: string, value: string): void;
}

export const OptionPickers = ({ product, selection, onSelect }: OptionPickersProps) =>
  product.options?.map((option) => (
    <OptionPicker key={option.name} {...{ product, selection, option, onSelect }} />
  ));

function OptionPicker({
  product,
  selection,
  option,
  onSelect,
}: OptionPickersProps & { option: ProductOption }) {
  const say = useTranslate();
  const nameId = useId();
  const [isUnfolded, setUnfolded] = useState(false);
  const { values, preview, folded } = foldOptionValues(product, selection, option);
  const hasPictures = option.values.some(({ image }) => image);
  return (
    <div className="tamb-option-picker">
      <span id={nameId}>
        {say(text.chosen, { name: option.name })}{' '}
        <b>{values.find(({ isSelected }) => isSelected)?.value.label}</b>
      </span>
      <div role="group" aria-labelledby={nameId}>
        {(isUnfolded ? values : preview).map((entry) => (
          <ValueChip
            key={entry.value.label}
            entry={entry}
            hasPicture={hasPictures}
            onSelect={() => onSelect(option.name, entry.value.label)}
          />
        ))}
        {folded.length > 0 && (
          <button type="button" aria-expanded={isUnfolded} onClick={() => setUnfolded(!isUnfolded)}>
            {isUnfolded ? say(text.fewerValues) : say(text.moreValues, { count: folded.length })}
          </button>
        )}
      </div>
    </div>
  );
}

interface ValueChipProps {
  entry: OptionValueEntry;
  hasPicture: boolean;
  onSelect(): void;
}

/** What can't be had with the other choices stays in reach: another choice may bring it back. */
function ValueChip({ entry: { value, state, isSelected }, hasPicture, onSelect }: ValueChipProps) {
  const say = useTranslate();
  const note = state === 'unavailable' ? say(text.notWithThis) : undefined;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      aria-description={note}
      title={note}
      data-unavailable={note ? '' : undefined}
      onClick={onSelect}
    >
      {hasPicture && (
        <span className="tamb-option-picker__swatch" aria-hidden>
          {value.image && <CardPicture url={value.image} size="fill" />}
        </span>
      )}
      <bdi>{value.label}</bdi>
    </button>
  );
}
