/** Makes every template known by its name. */
import.meta.glob('./**/*.hbs', { eager: true })
