export { AppSecretsCard as default } from '../../../AppSecretsCard.tsx';
