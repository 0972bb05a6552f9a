import './CardTransition';
