import { define } from '../../core/class/define';
import { Model } from '../model/Model';
import { NodeInterface } from './NodeInterface';

/** The records of tree stores that are given neither a model nor fields. */
export class TreeModel extends Model {
  static {
    define(this, 'Dova.data.TreeModel', {});
    NodeInterface.decorate(this);
  }
}
