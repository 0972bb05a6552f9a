import './elementEffects';
import './card';
import './css';

export { Anim } from './Anim';
export { Animate } from './Animate';
export { AnimationQueue } from './AnimationQueue';
export { Animator } from './Animator';
export { Linear } from './easing';
export { Manager } from './Manager';
