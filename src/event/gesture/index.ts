/*
 * Registers one recognizer each for tap, double tap and long press as soon as the module loads,
 * with their settings from the manifest if it has any.
 */
import { Dova } from '../../core/namespace';
import { gestures } from '../publisher/GesturePublisher';
import { DoubleTap } from './DoubleTap';
import { LongPress } from './LongPress';
import { Tap } from './Tap';

const settings = Dova.manifest?.gestures ?? {};

gestures.registerRecognizer(new Tap(settings.tap));
gestures.registerRecognizer(new DoubleTap(settings.doubleTap));
gestures.registerRecognizer(new LongPress(settings.longPress));
