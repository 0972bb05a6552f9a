import './Card';
