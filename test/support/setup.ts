import '../../theme/base/index.scss';
