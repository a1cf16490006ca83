import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  rateLimited: 'Too many photos in a row. Wait a minute and try again.',
  unavailable: "Reading photos isn't available right now. Enter the details yourself.",
  refused: "Reading card photos isn't turned on for this account. Enter the details yourself.",
  invalidPhotos: "Those photos can't be read. Use JPEG, PNG, GIF or WebP photos of the card.",
  notFound: "Couldn't read a card in the photos. Enter the details yourself.",
  filled: 'Filled from the photos. Check each detail before you save.',
  partlyFilled: 'Filled what the photos showed. Enter the rest, then check each detail before you save.',
  failed: "Couldn't read the photos. Enter the details yourself.",
  reading: 'Reading the card…',
  firstHint:
    'Fill from photos of the card, such as its front and back. Choose them, or paste or drop them here.',
  furtherHint: 'Add another photo, such as the back, to read the card again',
  choose: 'Choose photos',
  photos: 'Card photos',
  photo: 'Card photo {number}',
  remove: 'Remove photo {number}',
  drop: 'Drop the photo to fill the card',
  retry: 'Try again',
  too_large: 'Those photos are too large together. Keep them under 20 MB in total.',
  too_many: 'You can add up to {maxCount, plural, one {# photo} other {# photos}}',
  not_image: "That file can't be read. Choose a JPEG, PNG, GIF or WebP photo of the card.",
});
