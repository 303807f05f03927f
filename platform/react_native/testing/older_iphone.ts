/** Hides what Safari lacked before iOS 26.2, so that tests try the ways round it. */
const { supports } = CSS;
CSS.supports = (property: string, value = '') => property !== 'field-sizing' && supports.call(CSS, property, value);

Reflect.deleteProperty(window, 'onscrollend');
window.addEventListener('scrollend', (event) => event.stopImmediatePropagation(), true);
