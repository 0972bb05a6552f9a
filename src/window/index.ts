export { DovaWindow, type WindowEvents, type WindowOptions } from './DovaWindow';
export { MessageBox, type MessageBoxOptions, type MessageOptions } from './MessageBox';
export { Toast, type ToastOptions, toast } from './Toast';
