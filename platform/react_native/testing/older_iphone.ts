/** Hides what Safari lacked before iOS 26.2, so that tests try the ways round it. */
const supports: (property: string, value: string) => boolean = CSS.supports.bind(CSS);
CSS.supports = (property: string, value: string = '') => property !== 'field-sizing' && supports(property, value);

Reflect.deleteProperty(window, 'onscrollend');
window.addEventListener('scrollend', (event) => event.stopImmediatePropagation(), { capture: true });
