import { declarePane } from '../../../declarePane.ts';

export default declarePane();
