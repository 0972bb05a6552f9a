/*
 * Hands on `Dova` from the index as this module's default export.
 */
import { Dova } from './index';

export default Dova;
