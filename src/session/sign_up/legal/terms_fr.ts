import type { LegalText } from './index'
import { mailLink, operator } from './operator'

const app = '<b>Zelvanto</b>'
const provider = `<b>${operator.name}</b>`

const text: LegalText = {
  language: 'fr',
  title: 'Conditions générales de la licence d’utilisation de Zelvanto',
  sections: [
    [
      '<b>PRÉLIMINAIRE. Définitions.</b> Dans ce contrat, les termes écrits en majuscules ont le sens qui suit.',
      'COMPTE UTILISATEUR : l’espace réservé où se trouvent les données de la personne inscrite et de celles à qui elle donne accès.',
      'ENTRÉES : les données que l’utilisateur charge, comme les montants, les dates, les photos de justificatifs et les trajets.',
      'SORTIES : les résultats que l’utilisateur obtient à partir des ENTRÉES, comme les notes de frais, les résumés et les documents.',
      `APPLICATION : ${app}, qui sert à enregistrer et à justifier des frais professionnels et qui est offerte comme un service.`,
      'MISES À JOUR : les nouvelles versions de l’APPLICATION, qui corrigent des erreurs ou ajoutent des fonctions.',
      'SERVICES : l’accès à l’APPLICATION, l’hébergement des données et l’assistance.',
      'PRIX DES SERVICES : ce qui est payé pour les SERVICES qui ne sont pas gratuits, selon le tarif convenu.',
      'LICENCE D’UTILISATION : l’autorisation d’utiliser l’APPLICATION aux conditions de ce contrat.',
      'ENVIRONNEMENT D’UTILISATION : le téléphone, le système et la connexion nécessaires à l’APPLICATION.',
      'FORMULAIRE D’INSCRIPTION : l’écran qui crée le COMPTE UTILISATEUR. L’inscription comporte trois étapes :',
      'a) fournir les données demandées ;',
      'b) accepter ce contrat de licence ;',
      'c) accepter la politique de confidentialité.',
      'Une fois ces étapes terminées et l’adresse e-mail validée, l’utilisateur peut entrer sur la plateforme.',
      'PÉRIODE D’INDISPONIBILITÉ : le temps pendant lequel les SERVICES sont interrompus pour maintenance ou panne.',
      'UTILISATEURS DU COMPTE : les personnes qui accèdent à l’APPLICATION avec le même COMPTE UTILISATEUR ou au sein de la même entreprise.',
      'IDENTIFIANTS D’ACCÈS : l’adresse e-mail et le mot de passe, ou les moyens équivalents, de chaque utilisateur.',
    ],
    [
      `<b>ARTICLE 1. Parties.</b> Ce contrat lie ${provider}, titulaire de tous les droits sur l’APPLICATION, et l’utilisateur, travailleur indépendant ou représentant d’une entreprise.`,
      'L’APPLICATION gère ces types de frais :',
      { list: ['les factures simplifiées ;', 'les factures et les informations de voyage.'] },
      'Le non-respect de ce contrat permet au prestataire de révoquer la LICENCE D’UTILISATION.',
    ],
    [
      '<b>ARTICLE 2. Objet.</b> Le prestataire accorde à l’utilisateur une LICENCE D’UTILISATION gratuite de l’APPLICATION.',
      'La licence vaut pour un nombre limité d’UTILISATEURS DU COMPTE, que l’APPLICATION indique.',
      'Elle n’est pas exclusive et ne peut être cédée à des tiers.',
      'L’utilisateur n’achète pas le logiciel : il acquiert seulement le droit de l’utiliser.',
    ],
    [
      '<b>ARTICLE 3. Inscription et acceptation.</b> Pour utiliser les SERVICES, il faut remplir le FORMULAIRE D’INSCRIPTION.',
      'Les données fournies doivent être exactes et tenues à jour.',
      'La personne qui s’inscrit au nom d’une entreprise déclare pouvoir l’engager.',
      'Ces conditions sont acceptées en cochant la case correspondante.',
      'Le prestataire peut refuser une inscription dont les données sont fausses ou incomplètes.',
      'L’utilisateur peut relire ces conditions dans l’APPLICATION à tout moment.',
    ],
    [`<b>ARTICLE 4. Contact et assistance.</b> Les questions et les incidents sont traités à l’adresse ${mailLink}.`],
    [
      '<b>ARTICLE 5. Conditions financières.</b> L’APPLICATION est gratuite jusqu’au nombre d’utilisateurs prévu par la licence.',
      'Au-delà, les conditions sont négociées avec chaque entreprise.',
      'Certaines fonctions facultatives sont payantes ; l’APPLICATION l’indique avant de les activer.',
      'Les taxes applicables s’ajoutent au PRIX DES SERVICES.',
    ],
    [
      '<b>ARTICLE 6. Durée.</b> Le contrat commence avec l’acceptation de ces conditions et dure jusqu’à ce qu’une des parties y mette fin.',
    ],
    [
      '<b>ARTICLE 7. Licence d’utilisation.</b> La licence permet d’installer l’APPLICATION sur les téléphones des UTILISATEURS DU COMPTE et de l’utiliser pour leurs propres frais.',
      'Les MISES À JOUR font partie de la licence.',
      'Il est interdit de copier, modifier, décompiler, louer ou revendre l’APPLICATION.',
      'Il est aussi interdit de l’utiliser à des fins illicites ou au détriment d’autres utilisateurs.',
    ],
    [
      '<b>ARTICLE 8. Environnement d’utilisation.</b> Le téléphone, la connexion et leur coût sont à la charge de l’utilisateur.',
    ],
    [
      '<b>ARTICLE 9. Obligations de l’utilisateur.</b> L’utilisateur s’engage à ce qui suit.',
      '<b>9.1.</b> Utiliser l’APPLICATION dans le respect de la loi et de ce contrat.',
      'Il répond de l’usage qu’en font les UTILISATEURS DU COMPTE.',
      '<b>9.2.</b> Garder secrets ses IDENTIFIANTS D’ACCÈS et ne les communiquer à personne.',
      'S’il pense qu’un tiers les connaît, il les change et prévient le prestataire.',
      '<b>9.3.</b> Vérifier les ENTRÉES.',
      'La lecture automatique des justificatifs peut se tromper : l’utilisateur contrôle les données avant de les envoyer.',
      'Il conserve les justificatifs originaux quand la loi l’exige.',
      '<b>9.4.</b> Avoir l’autorisation de charger les données d’autres personnes.',
      'Il les informe de l’usage qu’il fait de leurs données.',
      '<b>9.5.</b> Payer les SERVICES qui ne sont pas gratuits.',
      'Le paiement se fait dans les délais convenus.',
      'Le défaut de paiement permet de suspendre ces services.',
    ],
    [
      '<b>ARTICLE 10. Manquement de l’utilisateur.</b> Si l’utilisateur ne respecte pas ce contrat, le prestataire peut suspendre son compte après l’avoir averti.',
    ],
    [
      '<b>ARTICLE 11. Obligations du prestataire.</b> Le prestataire maintient l’APPLICATION en service et corrige les erreurs dont il a connaissance.',
      'Il annonce les PÉRIODES D’INDISPONIBILITÉ qu’il peut prévoir.',
      'Il sauvegarde les données des utilisateurs.',
      'Il répond aux questions dans un délai raisonnable.',
    ],
    [
      '<b>ARTICLE 12. Responsabilité.</b> Le prestataire répond des dommages causés par sa faute intentionnelle ou lourde.',
      'Il ne répond pas des défaillances du téléphone ni de la connexion de l’utilisateur.',
      'Il ne répond pas des décisions fondées sur des SORTIES que personne n’a vérifiées.',
      'Il ne répond pas des cas de force majeure.',
      'Rien de ce qui précède ne limite les droits que la loi reconnaît aux consommateurs.',
    ],
    [
      '<b>ARTICLE 13. Perte du droit d’accorder la licence.</b> Si le prestataire perdait ce droit, il avertirait l’utilisateur et lui permettrait de récupérer ses données.',
    ],
    [
      '<b>ARTICLE 14. Causes de résiliation.</b> Le contrat prend fin dans ces cas.',
      '<b>14.1.</b> Par accord des parties.',
      '<b>14.2.</b> Quand l’utilisateur supprime son compte.',
      '<b>14.3.</b> En cas de manquement grave d’une des parties.',
      '<b>14.4.</b> Quand le prestataire cesse d’offrir l’APPLICATION, avec un préavis de trois mois.',
      '<b>14.5.</b> Pour les autres causes prévues par la loi.',
    ],
    [
      '<b>ARTICLE 15. Effets de l’annulation.</b> La fin du contrat annule la LICENCE D’UTILISATION.',
      '<b>15.1.</b> L’utilisateur cesse d’utiliser l’APPLICATION et peut demander une copie de ses données pendant trente jours.',
      '<b>15.2.</b> Passé ce délai, le prestataire efface les données qu’il n’est pas tenu de conserver.',
    ],
    [
      '<b>ARTICLE 16. Propriété intellectuelle et industrielle.</b> La loi protège l’APPLICATION, son dessin et sa marque.',
      `<b>16.1.</b> Tous les droits sur ${app} appartiennent au prestataire.`,
      '<b>16.2.</b> Les ENTRÉES et les SORTIES appartiennent à l’utilisateur.',
      '<b>16.3.</b> L’utilisateur ne peut pas retirer les mentions relatives à ces droits.',
    ],
    [
      '<b>ARTICLE 17. Contact.</b> Les communications entre les parties se font par écrit.',
      '<b>17.1.</b> Sont valables celles envoyées à l’adresse e-mail du compte et à l’adresse de contact du prestataire.',
    ],
    [
      '<b>ARTICLE 18. Protection des données.</b> Les parties respectent les règles de protection des données personnelles.',
      '<b>18.1.</b> Données des parties : chacune traite celles de l’autre pour exécuter ce contrat.',
      'La politique de confidentialité explique en détail comment le prestataire les traite.',
      '<b>18.2.</b> Données de tiers que l’utilisateur recueille avec l’APPLICATION : l’utilisateur en est responsable et le prestataire les traite pour son compte.',
      'Le prestataire suit ses instructions, protège ces données et les rend ou les efface à la fin du contrat.',
    ],
    [
      '<b>ARTICLE 19. Confidentialité.</b> Les parties gardent secret ce qu’elles apprennent l’une de l’autre.',
      '<b>19.1.</b> Seules les personnes qui en ont besoin accèdent à ces informations.',
      '<b>19.2.</b> Ce devoir ne s’étend pas à ce qui est déjà public ni à ce que la loi oblige à communiquer.',
      '<b>19.3.</b> Il subsiste après la fin du contrat.',
    ],
    [
      '<b>ARTICLE 20. Loi applicable et juridiction.</b> Ce contrat est régi par la loi espagnole.',
      'Les litiges relèvent des tribunaux du domicile du prestataire, sauf si la loi en désigne d’autres.',
    ],
  ],
}

export default text
