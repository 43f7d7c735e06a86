import type { LegalText } from './index'
import { mailLink, operator } from './operator'

const text: LegalText = {
  language: 'fr',
  title: 'Politique de confidentialité',
  sections: [
    [
      `<b>1. Responsable du traitement.</b> ${operator.name}, numéro fiscal ${operator.tax_id}, ${operator.park}, ${operator.street}, Espagne.`,
      `Contact : ${mailLink}`,
    ],
    [
      '<b>2. Finalités et conservation.</b>',
      '<b>2.1.</b> Nous traitons vos données pour :',
      {
        letters: [
          'créer votre compte et vous donner accès à l’application ;',
          'enregistrer vos frais et les préparer pour votre entreprise ;',
          'lire les données des justificatifs que vous photographiez ;',
          'répondre à vos questions ;',
          'vous prévenir des changements du service.',
        ],
      },
      'Les champs obligatoires des formulaires sont nécessaires au service.',
      'Nous ne demandons que les données adaptées à chacune de ces finalités.',
      'Nous appliquons les mesures de sécurité qu’exige la loi.',
      'Vos données sont traitées conformément au règlement général sur la protection des données de l’Union européenne.',
      '<b>2.2.</b> Nous les conservons aussi longtemps que l’indique ce tableau.',
      {
        rows: [
          ['Base légale', 'Finalité', 'Conservation'],
          ['Contrat', 'Gestion du compte et des frais', 'Durée du compte, puis délais légaux'],
          ['Consentement', 'Informations sur le service', 'Jusqu’au retrait du consentement'],
          ['Obligation légale', 'Justificatifs et comptabilité', 'Délais fixés par la loi'],
        ],
      },
    ],
    [
      '<b>3. Base légale.</b> Nous traitons vos données pour exécuter le contrat d’utilisation de l’application.',
      'Les messages qui ne font pas partie du service reposent sur votre consentement, que vous pouvez retirer à tout moment.',
    ],
    [
      '<b>4. Destinataires.</b> Votre entreprise voit les frais que vous lui présentez. Un sous-traitant intervient pour notre compte :',
      { list: ['le fournisseur des serveurs, dont le siège se trouve dans l’Union européenne.'] },
    ],
    [
      '<b>5. Droits.</b> Vous avez le droit :',
      {
        list: [
          'd’accéder à vos données ;',
          'de les faire effacer ;',
          'de limiter leur traitement ;',
          'de vous y opposer ;',
          'de les transférer à un autre service.',
        ],
      },
      `Pour les exercer, écrivez à ${mailLink} depuis l’adresse de votre compte.`,
      'Vous pouvez aussi adresser une réclamation à la Commission nationale de l’informatique et des libertés, 3 place de Fontenoy, TSA 80715, 75334 Paris Cedex 07, <a href="https://www.cnil.fr" target="_blank" rel="noopener">www.cnil.fr</a>.',
    ],
    [
      '<b>Consentement exprès.</b> En acceptant cette politique, vous consentez :',
      {
        list: ['au traitement de vos données aux fins indiquées ;', 'à leur communication aux destinataires indiqués.'],
      },
      '<small>En cas de divergence, la version espagnole de ce texte prévaut.</small>',
    ],
  ],
}

export default text
