import './borders';
import './defaults';
import type { DovaRoot } from '../../../src/core/namespace';

declare const Dova: DovaRoot;

Dova.theme ??= {};
Dova.theme.is ??= {};
Dova.theme.is.Marlin = true;
Dova.theme.name = 'Marlin';
