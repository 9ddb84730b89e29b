export { forWhom } from '../../../ui/people/for-whom';
