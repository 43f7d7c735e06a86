import type { LegalText } from './index'
import { mailLink, operator } from './operator'

const text: LegalText = {
  language: 'es',
  title: 'Política de privacidad',
  sections: [
    [
      `<b>1. Responsable del tratamiento.</b> ${operator.name}, con NIF ${operator.tax_id} y domicilio en ${operator.park}, ${operator.street}.`,
      `Contacto: ${mailLink}`,
    ],
    [
      '<b>2. Finalidades y conservación.</b>',
      '<b>2.1.</b> Tratamos tus datos para:',
      {
        letters: [
          'crear tu cuenta y darte acceso a la app;',
          'registrar tus gastos y prepararlos para tu empresa;',
          'leer los datos de los justificantes que fotografías;',
          'atender tus consultas;',
          'avisarte de cambios en el servicio.',
        ],
      },
      'Los campos obligatorios de los formularios son necesarios para prestarte el servicio.',
      'Solo pedimos los datos adecuados para cada una de estas finalidades.',
      'Aplicamos las medidas de seguridad que exige la ley de protección de datos.',
      '<b>2.2.</b> Conservamos los datos mientras tengas cuenta y, después, durante los plazos que fija la ley.',
    ],
    [
      '<b>3. Legitimación.</b> Tratamos tus datos para cumplir el contrato de uso de la app.',
      'Los avisos que no forman parte del servicio se basan en tu consentimiento, que puedes retirar cuando quieras.',
    ],
    [
      '<b>4. Destinatarios.</b> Tu empresa ve los gastos que le presentas. Además, tratan datos por encargo nuestro:',
      { list: ['el proveedor de los servidores;', 'la empresa que desarrolla la app.'] },
    ],
    [
      '<b>5. Derechos.</b> Tienes derecho a:',
      {
        list: [
          'acceder a tus datos;',
          'rectificarlos;',
          'suprimirlos;',
          'limitar su tratamiento;',
          'oponerte a él;',
          'llevártelos a otro servicio.',
        ],
      },
      `Para ejercerlos, escribe a ${mailLink} desde la dirección de tu cuenta.`,
      'También puedes reclamar ante la Agencia Española de Protección de Datos, calle de Jorge Juan, 6, 28001 Madrid, <a href="https://www.aepd.es" target="_blank" rel="noopener">www.aepd.es</a>.',
    ],
  ],
}

export default text
