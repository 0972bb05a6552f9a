import './Animation';
import './Runner';
