import './CssAnimation';
import './CssRunner';
